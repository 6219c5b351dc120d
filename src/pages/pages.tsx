import { type ComponentType, lazy, Suspense } from "react";
import { useLocation } from "wouter";
import { ADDRESSES, type Address, addressOf, isInApp } from "@/shell/addresses";
import { InAppLayout } from "@/shell/layout/in-app-layout";
import { NotFoundPage } from "./not-found-page";

const modules = import.meta.glob<{ default: ComponentType }>("./**/page.tsx");
const pages = new Map(ADDRESSES.map((address) => [address, lazy(loaderOf(address))]));

/** The page of the current address. The in-app frame stays while one page inside it follows another. */
export function Pages() {
  const [path] = useLocation();
  const address = addressOf(path);
  const Page = address && pages.get(address);
  if (!Page) return <NotFoundPage />;
  const page = (
    <Suspense fallback={<div className="start-spinner" role="status" aria-label="در حال بارگذاری" />}>
      <Page />
    </Suspense>
  );
  return isInApp(address) ? <InAppLayout>{page}</InAppLayout> : page;
}

function loaderOf(address: Address) {
  const load = modules[`.${address === "/" ? "" : address}/page.tsx`];
  if (!load) throw new Error(`The address ${address} has no page.`);
  return load;
}
