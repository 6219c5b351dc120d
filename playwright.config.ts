import { defineConfig } from "@playwright/test";
import type { JourneyOptions } from "./journeys/journey";
import { findChromium } from "./scripts/chromium.mjs";

export default defineConfig<object, JourneyOptions>({
  testDir: "journeys",
  globalSetup: "./journeys/build.ts",
  outputDir: "dist/journeys",
  fullyParallel: true,
  // A busy machine is slow, not wrong.
  timeout: 300_000,
  expect: { timeout: 30_000 },
  // A fault fails twice. What passes only at the second try is listed as flaky.
  retries: 1,
  reporter: "list",
  use: {
    actionTimeout: 60_000,
    // It would answer in the place of the server that a journey looks at.
    serviceWorkers: "block",
    viewport: { width: 390, height: 844 },
    locale: "fa-IR",
    timezoneId: "Asia/Tehran",
    launchOptions: { executablePath: findChromium() },
  },
  projects: [
    { name: "journeys" },
    // Once more on the server's other engine.
    { name: "postgres", testMatch: "sync.spec.ts", use: { isOnPostgres: true } },
  ],
});
