import { expect, test, vi } from "vitest";
import { useAndroidBack } from "@/shell/controls/back-button";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { EndOfDaySheet } from "./end-of-day-sheet";

function Day({ isSubmitting, onClose }: { isSubmitting: boolean; onClose: () => void }) {
  useAndroidBack();
  return (
    <EndOfDaySheet
      rows={[]}
      open
      isSubmitting={isSubmitting}
      error={undefined}
      onConfirm={() => {}}
      onClose={onClose}
    />
  );
}

test.each([
  ["closes the sheet", false, 1],
  ["neither closes it nor leaves the page while the day is being recorded", true, 0],
])("the phone's back button %s", async (_, isSubmitting, closings) => {
  const phone = installPhone();
  const goBack = vi.spyOn(history, "back").mockImplementation(() => {});
  const onClose = vi.fn();
  render(<Day isSubmitting={isSubmitting} onClose={onClose} />);
  await phone.tell("backButton", { canGoBack: true });
  expect(onClose).toHaveBeenCalledTimes(closings);
  expect(goBack).not.toHaveBeenCalled();
  goBack.mockRestore();
});
