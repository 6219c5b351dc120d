/**
 * What the teacher has changed in a form since it was opened, on top of what is stored by now: another tab or device
 * may have saved meanwhile. Fields of one group go together, where a mix of two versions would make no sense.
 */
export function mergeChanges<Values extends object>(
  values: Values,
  opened: Values,
  stored: Values,
  ...groups: readonly (readonly (keyof Values)[])[]
): Values {
  const merged = { ...stored };
  for (const field of new Set([...fieldsOf(stored), ...fieldsOf(opened), ...fieldsOf(values)])) {
    const together = groups.find((group) => group.includes(field)) ?? [field];
    if (together.some((one) => JSON.stringify(values[one]) !== JSON.stringify(opened[one]))) {
      merged[field] = values[field];
    }
  }
  return merged;
}

const fieldsOf = <Values extends object>(values: Values) => Object.keys(values) as (keyof Values)[];
