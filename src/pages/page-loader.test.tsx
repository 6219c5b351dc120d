import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { StudentsFab } from "@/shell/layout/students-fab";
import { render } from "@/testing/render";
import { PageLoader } from "./page-loader";

test.each(["/students", "/students/", "/students/index.html"])(
  "a page opened as %s has all that belongs to its address",
  async (path) => {
    const { href } = location;
    history.replaceState(null, "", path);
    onTestFinished(() => history.replaceState(null, "", href));
    render(<PageLoader>{() => <StudentsFab />}</PageLoader>);
    await expect.element(page.getByRole("link", { name: "افزودن دانش‌آموز" })).toBeInTheDocument();
  },
);
