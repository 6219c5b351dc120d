import { ChevronDown, Plus, Trash2 } from "lucide-react";
import type { ComponentProps } from "react";
import { type UseFormRegister, useController, useFieldArray, useFormState, useWatch } from "react-hook-form";
import { BottomSheetSelect } from "@/shell/controls/bottom-sheet-select";
import { Button } from "@/shell/controls/button";
import { FieldError, labelClass } from "@/shell/controls/field";
import { Input } from "@/shell/controls/input";
import type { PhoneOwner } from "@/store/core/records";
import {
  MAX_EXTRA_PHONES,
  PHONE_OWNER_OPTIONS,
  type StudentFormControl,
  type StudentFormInput,
} from "./student-form-schema";

const WHOSE = "این شماره از کیست؟";

interface ContactNumbersFieldProps {
  control: StudentFormControl;
  register: UseFormRegister<StudentFormInput>;
}

/** Up to three numbers, each of another owner. */
export function ContactNumbersField({ control, register }: ContactNumbersFieldProps) {
  const { fields, append, remove } = useFieldArray({ control, name: "extraPhones" });
  const { errors } = useFormState({ control, name: ["parentPhone", "extraPhones"] });
  const [mainOwner = "father", extraPhones] = useWatch({
    control,
    name: ["parentPhoneOwner", "extraPhones"],
  });
  const taken = [mainOwner, ...extraPhones.map((phone) => phone.owner)];
  const free = PHONE_OWNER_OPTIONS.filter(({ value }) => !taken.includes(value));
  const freeOr = (own: PhoneOwner | undefined) =>
    PHONE_OWNER_OPTIONS.filter((option) => option.value === own || free.includes(option));
  const mainError = errors.parentPhone?.message;

  return (
    <fieldset className="grid gap-3">
      <div className="flex min-h-10 items-center justify-between gap-3">
        <legend className={labelClass}>شماره‌های تماس</legend>
        {fields.length < MAX_EXTRA_PHONES && free.length > 0 ? (
          <BottomSheetSelect
            title={WHOSE}
            options={free}
            value={undefined}
            onChange={(owner) => append({ owner, number: "" })}
            renderTrigger={(open) => (
              <Button variant="quiet" size="sm" aria-haspopup="dialog" onClick={open}>
                <Plus />
                افزودن شماره
              </Button>
            )}
          />
        ) : (
          <span className="text-muted-foreground text-xs">حداکثر ۳ شماره</span>
        )}
      </div>
      <div className="grid gap-1.5">
        <div className="flex flex-wrap items-center gap-x-2.5">
          <OwnerChooser control={control} name="parentPhoneOwner" options={freeOr(mainOwner)} />
          <span className="text-muted-foreground text-xs">شماره‌ی اصلی</span>
        </div>
        <PhoneInput aria-label="شماره‌ی اصلی" error={mainError} {...register("parentPhone")} />
      </div>
      {fields.map(({ id }, index) => (
        <div key={id} className="grid gap-1.5">
          <div className="flex items-center justify-between gap-2.5">
            <OwnerChooser
              control={control}
              name={`extraPhones.${index}.owner`}
              options={freeOr(extraPhones[index]?.owner)}
            />
            <Button
              variant="ghost"
              size="icon"
              aria-label="حذف این شماره"
              className="text-destructive-foreground"
              onClick={() => remove(index)}
            >
              <Trash2 />
            </Button>
          </div>
          <PhoneInput
            aria-label={`شماره ${labelOf(extraPhones[index]?.owner)}`}
            error={errors.extraPhones?.[index]?.number?.message}
            {...register(`extraPhones.${index}.number`)}
          />
        </div>
      ))}
    </fieldset>
  );
}

interface OwnerChooserProps {
  control: StudentFormControl;
  name: "parentPhoneOwner" | `extraPhones.${number}.owner`;
  options: readonly { value: PhoneOwner; label: string }[];
}

function OwnerChooser({ control, name, options }: OwnerChooserProps) {
  const { field } = useController({ control, name });
  return (
    <BottomSheetSelect
      title={WHOSE}
      options={options}
      value={field.value}
      onChange={field.onChange}
      renderTrigger={(open) => (
        <Button variant="secondary" size="xs" aria-haspopup="dialog" onClick={open}>
          شماره {labelOf(field.value)}
          <ChevronDown aria-hidden />
        </Button>
      )}
    />
  );
}

function labelOf(owner: PhoneOwner | undefined): string {
  return PHONE_OWNER_OPTIONS.find(({ value }) => value === owner)?.label ?? "پدر";
}

function PhoneInput({ error, ...rest }: ComponentProps<"input"> & { error: string | undefined }) {
  const message = `${rest.name}-error`;
  return (
    <>
      <Input
        type="tel"
        dir="ltr"
        autoComplete="off"
        placeholder="09xxxxxxxxx"
        aria-invalid={error ? true : undefined}
        aria-describedby={message}
        {...rest}
      />
      {error && <FieldError id={message}>{error}</FieldError>}
    </>
  );
}
