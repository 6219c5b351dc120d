import { useEffect } from "react";
import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";

export function RootRedirectPage() {
  const [, navigate] = useLocation();
  useEffect(() => navigate(linkTo("/onboarding"), { replace: true }), [navigate]);
  return null;
}
