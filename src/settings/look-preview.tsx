import type { Look } from "@/store/core/records";

const SURFACE = "absolute border border-card-line bg-card shadow-card";

/** A page in miniature, in the given look whatever the page around it wears. */
export function LookPreview({ look }: { look: Look }) {
  return (
    <span
      aria-hidden
      data-look={look}
      className="glow relative mb-2 block h-23 w-full overflow-hidden rounded-sm border border-line"
    >
      <i className={`${SURFACE} inset-x-2 top-[7px] h-3 rounded-[5px]`} />
      <i className={`${SURFACE} start-2 top-6.5 h-8 w-[calc(50%-11px)] rounded-[7px]`} />
      <i className={`${SURFACE} end-2 top-6.5 h-8 w-[calc(50%-11px)] rounded-[7px]`} />
      <i className="absolute inset-x-2 bottom-[7px] flex h-4.5 items-center justify-evenly rounded-[9px] border border-chrome-line bg-chrome shadow-chrome">
        <s className="size-[5px] rounded-full bg-control-line" />
        <s className="h-[9px] w-5 rounded-[5px] bg-highlight" />
        <s className="size-[5px] rounded-full bg-control-line" />
      </i>
    </span>
  );
}
