let loads = 0;

/**
 * A module as the next load of the page has it, with everything in it at its start. What it imports stays as it is.
 * The path begins below `src/`: `loadAnew<typeof import("./shares")>("school/link/shares.ts")`.
 */
export function loadAnew<Module>(path: string): Promise<Module> {
  return import(/* @vite-ignore */ `/src/${path}?load=${++loads}`);
}
