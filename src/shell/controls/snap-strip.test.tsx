import { expect, test, vi } from "vitest";
import { render } from "@/testing/render";
import { SnapStrip, SnapStripPane, useChipStrip, useSnapStrip } from "./snap-strip";

const IDS = ["ریاضی", "فارسی", "علوم", "هنر"];

interface PagerProps {
  onActiveChange: (id: string) => void;
  active?: boolean;
  onReady?: (pager: {
    focusPane: (id: string) => boolean;
    showPane: (id: string) => void;
    centerChip: (id: string) => void;
  }) => void;
}

function Pager({ onActiveChange, active, onReady }: PagerProps) {
  const { containerRef, focusPane, showPane } = useSnapStrip({
    ids: IDS,
    onActiveChange,
    active,
    programmaticGuardMs: 900,
  });
  const { stripRef, centerChip } = useChipStrip();
  onReady?.({ focusPane, showPane, centerChip });
  return (
    <div style={{ width: 300 }}>
      <div ref={stripRef} data-testid="chips" style={{ display: "flex", overflowX: "auto" }}>
        {IDS.map((id) => (
          <span key={id} data-strip-chip={id} style={{ flex: "0 0 150px" }}>
            {id}
          </span>
        ))}
      </div>
      <SnapStrip containerRef={containerRef} minHeight="100px">
        {IDS.map((id) => (
          <SnapStripPane key={id} paneId={id}>
            {id}
          </SnapStripPane>
        ))}
      </SnapStrip>
    </div>
  );
}

const pane = (id: string) => document.querySelector(`[data-strip-pane="${id}"]`) as HTMLElement;
const isCentred = (element: Element | null) => {
  const inner = element?.getBoundingClientRect();
  const outer = element?.parentElement?.getBoundingClientRect();
  return inner && outer ? Math.abs(inner.left + inner.right - outer.left - outer.right) < 4 : false;
};

test("a swipe reports the pane that came into view", async () => {
  const onActiveChange = vi.fn();
  render(<Pager onActiveChange={onActiveChange} />);
  await expect.poll(() => onActiveChange).toHaveBeenLastCalledWith("ریاضی");
  pane("ریاضی").parentElement?.scrollBy({ left: -312 });
  await expect.poll(() => onActiveChange).toHaveBeenLastCalledWith("فارسی");
});

test("a strip opens on any of its panes, however many lie before it", async () => {
  let show: ((id: string) => void) | undefined;
  render(<Pager onActiveChange={() => {}} onReady={({ showPane }) => (show = showPane)} />);
  show?.("هنر");
  await expect.poll(() => isCentred(pane("هنر"))).toBe(true);
});

test("a chosen pane comes into view, and those on the way are not reported", async () => {
  const onActiveChange = vi.fn();
  let pager: Parameters<NonNullable<PagerProps["onReady"]>>[0] | undefined;
  render(<Pager onActiveChange={onActiveChange} onReady={(ready) => (pager = ready)} />);
  await expect.poll(() => onActiveChange).toHaveBeenCalled();
  onActiveChange.mockClear();

  expect(pager?.focusPane("ورزش")).toBe(false);
  expect(onActiveChange).not.toHaveBeenCalled();

  expect(pager?.focusPane("هنر")).toBe(true);
  expect(pane("فارسی").style.scrollSnapStop).toBe("normal");
  pager?.centerChip("علوم");
  await expect.poll(() => isCentred(pane("هنر"))).toBe(true);
  await expect.poll(() => isCentred(document.querySelector('[data-strip-chip="علوم"]'))).toBe(true);
  await expect.poll(() => pane("فارسی").style.scrollSnapStop).toBe("");
  expect(onActiveChange.mock.calls).toEqual([["هنر"]]);
});

test("a swipe right after a tap is noticed once the strip has come to rest", async () => {
  const onActiveChange = vi.fn();
  let pager: Parameters<NonNullable<PagerProps["onReady"]>>[0] | undefined;
  render(<Pager onActiveChange={onActiveChange} onReady={(ready) => (pager = ready)} />);
  pager?.focusPane("فارسی");
  await expect.poll(() => isCentred(pane("فارسی"))).toBe(true);
  pane("علوم").parentElement?.scrollBy({ left: -312 });
  await expect.poll(() => onActiveChange).toHaveBeenLastCalledWith("علوم");
});

test("a phone that is too busy to set out shows the chosen pane all the same", async () => {
  const onActiveChange = vi.fn();
  let pager: Parameters<NonNullable<PagerProps["onReady"]>>[0] | undefined;
  render(<Pager onActiveChange={onActiveChange} onReady={(ready) => (pager = ready)} />);
  await expect.poll(() => onActiveChange).toHaveBeenCalled();
  onActiveChange.mockClear();
  vi.spyOn(Element.prototype, "scrollTo").mockReturnValueOnce();
  pager?.focusPane("فارسی");
  await expect.poll(() => isCentred(pane("فارسی"))).toBe(true);
  await expect.poll(() => pane("فارسی").style.scrollSnapStop).toBe("");
  expect(onActiveChange.mock.calls.flat()).not.toContain("ریاضی");
});

test("nothing is reported while the page still loads", async () => {
  const onActiveChange = vi.fn();
  render(<Pager onActiveChange={onActiveChange} active={false} />);
  await new Promise((done) => setTimeout(done, 100));
  expect(onActiveChange).not.toHaveBeenCalled();
});
