import { Info } from "lucide-react";
import { useId, useState } from "react";
import type { UseFormRegister } from "react-hook-form";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { Fold } from "@/shell/controls/fold";
import type { SpecialNeed } from "@/store/core/records";
import { SPECIAL_NEED_OPTIONS } from "@/store/rules/identity-options";
import type { StudentFormInput } from "./student-form-schema";

export function SpecialNeedsSection({ register }: { register: UseFormRegister<StudentFormInput> }) {
  const id = useId();
  const [explained, setExplained] = useState<SpecialNeed>();
  return (
    <Fold title="ویژگی‌های خاص (اختیاری)">
      <ul className="grid">
        {SPECIAL_NEED_OPTIONS.map(({ value, label, description }) => {
          const isExplained = explained === value;
          return (
            <li key={value}>
              <div className="flex min-h-12 items-center">
                <Checkbox {...register("specialNeeds")} id={`special-need-${value}`} value={value} />
                <label
                  htmlFor={`special-need-${value}`}
                  className="min-w-0 flex-1 cursor-pointer px-3 py-2.5"
                >
                  {label}
                </label>
                <Button
                  variant="ghost"
                  size="icon"
                  aria-label={`توضیح «${label}»`}
                  aria-expanded={isExplained}
                  aria-controls={`${id}-${value}`}
                  className="-me-2.5 text-muted-foreground"
                  onClick={() => setExplained(isExplained ? undefined : value)}
                >
                  <Info />
                </Button>
              </div>
              <p
                id={`${id}-${value}`}
                hidden={!isExplained}
                className="mb-2 rounded-md bg-muted px-3.5 py-2.5 text-muted-foreground text-sm"
              >
                {description}
              </p>
            </li>
          );
        })}
      </ul>
    </Fold>
  );
}
