import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { AiConsentSheet } from "./ai-consent-sheet";
import { aiErrorMessage } from "./request/ai-error-texts";
import { callAi } from "./request/call-ai";
import { useAiConsentGate } from "./use-ai-consent-gate";

freshDatabase();
beforeEach(async () => {
  await repositories.appSettings.ensureSettings();
  installServer().answer("POST /ai/generate", () => ({ text: "سارا جان، آفرین" }));
});

/** A screen that asks for a text about a student, as each feature does. */
function Screen() {
  const gate = useAiConsentGate();
  const [shown, show] = useState("");
  async function write() {
    const request = { kind: "parentMessage", prompt: "سارا", requiresSensitiveData: true } as const;
    const answer = await callAi(request, (reply) => reply);
    if (answer.ok) show(answer.data);
    else if (!gate.handleAiError(answer.error, write)) show(aiErrorMessage(answer.error));
  }
  return (
    <>
      <button type="button" onClick={write}>
        بنویس
      </button>
      <output>{shown}</output>
      <AiConsentSheet open={gate.isOpen} onConfirm={gate.confirm} onClose={gate.close} />
    </>
  );
}

const button = (name: string) => page.getByRole("button", { name });
const goOn = button("اجازه می‌دهم و ادامه");
const box = page.getByRole("checkbox");
const hasConsent = async () => (await repositories.appSettings.getSettings())?.aiSensitiveDataConsent;

test("the text is asked for again once she has agreed, and only then", async () => {
  const { container } = render(<Screen />);
  await button("بنویس").click();
  await expect.element(goOn).toBeDisabled();
  await box.click();
  await button("الان نه").click();
  await expect.element(goOn).not.toBeInTheDocument();
  expect(await hasConsent()).toBe(false);

  await button("بنویس").click();
  await expect.element(box).not.toBeChecked();
  await box.click();
  await goOn.click();
  await expect.element(page.getByText("سارا جان، آفرین")).toBeVisible();
  expect(await hasConsent()).toBe(true);
  expect(container.querySelector("output")?.textContent).toBe("سارا جان، آفرین");
});

test("a consent that can't be stored leaves the question open", async () => {
  render(<Screen />);
  await button("بنویس").click();
  await box.click();
  vi.spyOn(repositories.appSettings, "patch").mockRejectedValueOnce(new Error("The disk is full"));
  await goOn.click();
  await expect.element(page.getByText("ذخیره نشد — دوباره تلاش کن")).toBeVisible();
  await goOn.click();
  await expect.element(page.getByText("سارا جان، آفرین")).toBeVisible();
});
