import { playwright } from "@vitest/browser-playwright";
import { mergeConfig } from "vite";
import { defineConfig } from "vitest/config";
import { findChromium } from "./scripts/chromium.mjs";
import base from "./vite.config.ts";

/**
 * Prepared before the first test: a library that is found only on the way makes the runner reload the page, and the
 * test at hand fails.
 */
const LIBRARIES = [
  "@capacitor-community/media",
  "@capacitor-community/speech-recognition",
  "@capacitor/app",
  "@capacitor/browser",
  "@capacitor/core",
  "@capacitor/filesystem",
  "@capacitor/network",
  "@capacitor/share",
  "@hookform/resolvers/zod",
  "@radix-ui/react-dialog",
  "clsx",
  "dexie",
  "jalaali-js",
  "lucide-react",
  "react",
  "react-dom",
  "react-dom/client",
  "react-hook-form",
  "react/jsx-dev-runtime",
  "wouter",
  "wouter/memory-location",
  "wouter/use-browser-location",
  "yet-another-react-lightbox",
  "zod",
  "zod/mini",
  "zustand",
];

const SIMULATION = "src/sync/simulation/*.test.ts";

/** Whatever touches the database or the page runs in a real browser; the server, the scripts and the simulation run in Node. */
export default mergeConfig(
  base,
  defineConfig({
    test: {
      // A busy machine is slow, not wrong, and a fault fails twice.
      testTimeout: 60_000,
      hookTimeout: 60_000,
      retry: 1,
      browser: { connectTimeout: 180_000 },
      projects: [
        {
          extends: true,
          optimizeDeps: { include: LIBRARIES },
          test: {
            name: "browser",
            expect: { poll: { timeout: 20_000 } },
            include: ["src/**/*.test.{ts,tsx}"],
            exclude: [SIMULATION],
            setupFiles: ["./src/testing/setup.ts"],
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              viewport: { width: 390, height: 844 },
              provider: playwright({
                launchOptions: { executablePath: findChromium() },
                contextOptions: { timezoneId: "Asia/Tehran", locale: "fa-IR" },
              }),
              instances: [{ browser: "chromium" }],
            },
          },
        },
        {
          extends: true,
          test: { name: "node", environment: "node", include: ["{server,scripts}/**/*.test.ts"] },
        },
        {
          // On a database in memory, ten times as fast: what is at stake are the rules, and chance needs many stories.
          extends: true,
          test: {
            name: "simulation",
            environment: "node",
            setupFiles: ["./src/sync/simulation/setup.ts"],
            include: [SIMULATION],
          },
        },
        {
          // Once more what has to do with the database, on the other engine.
          extends: true,
          test: {
            name: "postgres",
            environment: "node",
            globalSetup: ["./server/testing/postgres-for-tests.ts"],
            include: [
              "server/*.test.ts",
              "server/{calls,content,database,durability,operator,sync}/*.test.ts",
            ],
          },
        },
        {
          // Dates once more, far from Tehran: a day must not shift when it is read as UTC by mistake.
          extends: true,
          test: {
            name: "dates",
            environment: "node",
            env: { TZ: "America/Los_Angeles" },
            include: ["src/store/rules/{dates,academic-years,jalali-months,parity}.test.ts"],
          },
        },
      ],
    },
  }),
);
