import {
  type ComponentType,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useReducer,
  useState,
} from "react";
import { Router } from "wouter";
import { navigate, usePathname, useSearch } from "wouter/use-browser-location";
import { fetchInTurn } from "@/platform/idle";
import { ADDRESSES, type Address, addressOf, isInSetup } from "@/shell/addresses";
import { isNextPageLoadedAfresh } from "@/shell/next-page-load";
import { moveToNewerBuild } from "@/shell/update/newer-build";
import HomePage from "./home/page";

/** The home page comes with the application's own script: nearly every start leads there. */
const modules = import.meta.glob<{ default: ComponentType }>(["./**/page.tsx", "!./home/page.tsx"]);
const loaded = new Map<Address, ComponentType>([["/home", HomePage]]);

/** Fetches a page's script, if need be ahead of its first showing. Rejects when it can't be had. */
export async function loadPage(address: Address): Promise<void> {
  if (loaded.has(address)) return;
  const load = modules[`.${address === "/" ? "" : address}/page.tsx`];
  if (!load) throw new Error(`The address ${address} has no page.`);
  loaded.set(address, (await load()).default);
}

interface Place {
  path: string;
  search: string;
}

const ShownPlace = createContext<Place>({ path: "/", search: "" });
const useShownPath = (): [string, typeof navigate] => [useContext(ShownPlace).path, navigate];
const useShownSearch = () => useContext(ShownPlace).search;

interface ShownPage {
  path: string;
  address?: Address;
  /** Absent while its script is on the way, and where it can't be had. */
  Page?: ComponentType;
  /** Present only after a failure. */
  retry?: () => void;
}

/**
 * Shows the page of the browser's address as soon as its script is there. Until then the page before it stays, and
 * everything in it goes on seeing its own address.
 */
export function PageLoader({ children }: { children: (page: ShownPage) => ReactNode }) {
  const pathname = usePathname();
  // Some hosts lead from "/students" to "/students/": every screen sees the address as it is written in the list.
  const place = { path: addressOf(pathname) ?? pathname, search: useSearch() };
  const [shown, setShown] = useState(place);
  const isLeaving = place.path !== shown.path && isNextPageLoadedAfresh() && !isInSetup(place.path);
  const { isLoading, retry } = useScript(isLeaving ? undefined : addressOf(place.path));
  const isSettled = place.path === shown.path && place.search === shown.search;
  if (!isSettled && !isLoading && !isLeaving) setShown(place);
  useEffect(() => {
    if (isLeaving) location.reload();
  }, [isLeaving]);

  // A server with a newer build has no scripts for the next steps, and loading the page anew would lose what she typed.
  useEffect(() => {
    if (!isInSetup(shown.path)) return;
    for (const step of ADDRESSES.filter(isInSetup)) fetchInTurn(() => loadPage(step)).catch(() => undefined);
  }, [shown.path]);

  const address = addressOf(shown.path);
  const Page = address && loaded.get(address);
  return (
    <ShownPlace value={shown}>
      <Router hook={useShownPath} searchHook={useShownSearch}>
        {children({ path: shown.path, address, Page, retry })}
      </Router>
      {(isLoading || isLeaving) && (
        <div className="start-spinner" data-late={!!Page} role="status" aria-label="در حال بارگذاری" />
      )}
    </ShownPlace>
  );
}

/** Loads the page's script unless it is there. After a failure it waits for `retry`. */
function useScript(address: Address | undefined): { isLoading: boolean; retry?: () => void } {
  const [failed, setFailed] = useState<Address>();
  if (failed && failed !== address) setFailed(undefined);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const isLoading = address !== undefined && !loaded.has(address) && failed !== address;

  useEffect(() => {
    if (!isLoading) return;
    let isAwaited = true;
    loadPage(address).then(
      () => isAwaited && redraw(),
      async () => (await moveToNewerBuild()) || (isAwaited && setFailed(address)),
    );
    return () => {
      isAwaited = false;
    };
  }, [address, isLoading]);

  async function retry() {
    // The scripts of an older build may be gone for good: a document that can be had names the present ones.
    const answer = await fetch(location.href, { method: "HEAD", cache: "no-store" }).catch(() => undefined);
    if (answer?.ok) location.reload();
    else setFailed(undefined);
  }
  return { isLoading, retry: failed && retry };
}
