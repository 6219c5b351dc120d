import { useEffect, useState } from "react";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import type { FontScale } from "@/shell/look/font-scale";
import { useBlockingSlot } from "@/shell/slots/use-slots";
import { acceptFontScale, findFontScaleOffer, noteFontScaleAnswered } from "./font-scale-offer";

/** Offers once to follow the phone's larger text, which a web view doesn't do by itself. */
export function FontScaleOfferSheet() {
  const [offered, setOffered] = useState<FontScale>();
  useEffect(() => {
    findFontScaleOffer().then(setOffered, () => undefined);
  }, []);
  const isGranted = useBlockingSlot("fontScaleOffer", offered ? "wanted" : "idle");

  function decline() {
    noteFontScaleAnswered();
    setOffered(undefined);
  }

  function accept() {
    if (offered) void acceptFontScale(offered);
    setOffered(undefined);
  }

  return (
    <ResponsiveSheet open={isGranted} onClose={decline} title="اندازه‌ی متن دورویک">
      <p className="mb-4 text-muted-foreground">
        فونت گوشی‌ات بزرگ است؛ با تنظیم تازه، متن دورویک کوچک‌تر از همیشه دیده می‌شود. اندازه‌ی متن دورویک را هم
        بزرگش کنم؟ بعداً از تنظیمات ← «اندازه فونت» می‌توانی هر وقت خواستی عوضش کنی.
      </p>
      <div className="grid grid-cols-2 gap-3">
        <Button size="lg" onClick={accept}>
          بله، بزرگش کن
        </Button>
        <Button variant="outline" size="lg" onClick={decline}>
          فعلاً نه
        </Button>
      </div>
    </ResponsiveSheet>
  );
}
