/** The colours of a printed page by their role. The page is paper: it follows neither theme nor look. */
export interface PdfPalette {
  pageBackground: string;
  headerBand: string;
  headerText: string;
  accent: string;
  /** Takes the place of `headerBand` where there is one. */
  headerGradient?: string;
  tableHeaderBackground: string;
  tableHeaderText: string;
  rowStripe: string;
  cellText: string;
  cellBorder: string;
  emptyCellText: string;
  footerText: string;
  chipBackground?: string;
  pagePattern?: string;
  /** From Saturday on. */
  dayAccents?: readonly string[];
  /** In the order of the classrooms' tones. */
  classColors?: readonly string[];
  conflict?: string;
}

export const CLASSIC_PALETTE: PdfPalette = {
  pageBackground: "#FFFFFF",
  headerBand: "#4F46E5",
  headerText: "#FFFFFF",
  accent: "#F59E0B",
  tableHeaderBackground: "#6366F1",
  tableHeaderText: "#FFFFFF",
  rowStripe: "#EEF2FF",
  cellText: "#1E1B4B",
  cellBorder: "#C7D2FE",
  emptyCellText: "#94A3B8",
  footerText: "#64748B",
};

export const MODERN_PALETTE: PdfPalette = {
  pageBackground: "#FAFAFF",
  headerBand: "#7C3AED",
  headerText: "#FFFFFF",
  accent: "#EC4899",
  headerGradient: "linear-gradient(135deg, #7C3AED 0%, #A855F7 55%, #EC4899 100%)",
  tableHeaderBackground: "#EDE9FE",
  tableHeaderText: "#4C1D95",
  rowStripe: "#F5F3FF",
  cellText: "#2E1065",
  cellBorder: "#DDD6FE",
  emptyCellText: "#A78BFA",
  footerText: "#6B7280",
  chipBackground: "#FFFFFF",
};

export const MINIMAL_PALETTE: PdfPalette = {
  pageBackground: "#FFFFFF",
  headerBand: "#111111",
  headerText: "#FFFFFF",
  accent: "#111111",
  tableHeaderBackground: "#E5E5E5",
  tableHeaderText: "#111111",
  rowStripe: "#F5F5F5",
  cellText: "#171717",
  cellBorder: "#D4D4D4",
  emptyCellText: "#A3A3A3",
  footerText: "#737373",
};

export const KID_PALETTE: PdfPalette = {
  pageBackground: "#F0F9FF",
  headerBand: "#F59E0B",
  headerText: "#78350F",
  accent: "#FB7185",
  headerGradient: "linear-gradient(90deg, #F87171 0%, #FBBF24 25%, #4ADE80 50%, #38BDF8 75%, #A78BFA 100%)",
  tableHeaderBackground: "#BAE6FD",
  tableHeaderText: "#0C4A6E",
  rowStripe: "#FEF9C3",
  cellText: "#1E3A5F",
  cellBorder: "#FDE68A",
  emptyCellText: "#94A3B8",
  footerText: "#64748B",
  chipBackground: "#FFFFFF",
  pagePattern:
    "radial-gradient(#BAE6FD 1.5px, transparent 1.5px), radial-gradient(#FDE68A 1.5px, transparent 1.5px)",
  dayAccents: ["#FBBF24", "#FB7185", "#4ADE80", "#38BDF8", "#A78BFA"],
};

export const TEACHER_WEEK_PALETTE: PdfPalette = {
  pageBackground: "#FFFFFF",
  headerBand: "#4F46E5",
  headerText: "#FFFFFF",
  accent: "#F59E0B",
  tableHeaderBackground: "#EEF2FF",
  tableHeaderText: "#312E81",
  rowStripe: "#F8FAFC",
  cellText: "#1E1B4B",
  cellBorder: "#C7D2FE",
  emptyCellText: "#94A3B8",
  footerText: "#64748B",
  chipBackground: "#F1F5F9",
  classColors: [
    "#0284C7",
    "#EA580C",
    "#16A34A",
    "#7C3AED",
    "#CA8A04",
    "#DC2626",
    "#0D9488",
    "#DB2777",
    "#0EA5E9",
    "#059669",
  ],
  conflict: "#B45309",
};
