import { labelClass } from "@/shell/controls/field";
import { OptionTile } from "@/shell/controls/option-tile";
import {
  REPORT_CARD_TEMPLATES,
  type ReportCardTemplate,
  type ReportCardTemplateId,
} from "./report-card-templates";
import { ReportCardThumbnail } from "./report-card-thumbnail";

interface TemplateFieldProps {
  chosen: ReportCardTemplate;
  /** The page as a template draws it; empty while there is nothing to print. */
  previewOf: (template: ReportCardTemplate) => string;
  isDisabled: boolean;
  onChoose: (id: ReportCardTemplateId) => void;
}

export function TemplateField({ chosen, previewOf, isDisabled, onChoose }: TemplateFieldProps) {
  return (
    <section className="grid gap-2">
      <h2 className={labelClass}>قالب</h2>
      <fieldset aria-label="قالب کارنامه" disabled={isDisabled} className="grid grid-cols-3 gap-2">
        {REPORT_CARD_TEMPLATES.map((template) => (
          <OptionTile
            key={template.id}
            label={template.name}
            isChosen={template === chosen}
            onChoose={() => onChoose(template.id)}
          >
            <ReportCardThumbnail
              html={previewOf(template)}
              background={template.palette.pageBackground}
              width={64}
            />
          </OptionTile>
        ))}
      </fieldset>
      <p className="text-muted-foreground text-sm">{chosen.description}</p>
    </section>
  );
}
