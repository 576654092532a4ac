import { palette } from "../theme"

const letterColors: Readonly<Record<string, string>> = {
  a: "#64748B",
  b: "#EF4444",
  c: "#B45309",
  d: "#EA580C",
  e: "#71717A",
  f: "#CA8A04",
  g: "#737373",
  h: "#4D7C0F",
  i: "#78716C",
  j: "#16A34A",
  k: "#EF4444",
  l: "#059669",
  m: "#8B5CF6",
  n: "#0D9488",
  o: "#F97316",
  p: "#0284C7",
  q: "#F59E0B",
  r: "#1D4ED8",
  s: "#F59E0B",
  t: "#4338CA",
  u: "#EAB308",
  v: "#9333EA",
  w: "#22C55E",
  x: "#C026D3",
  y: "#4ADE80",
  z: "#DB2777",
  أ: "#10B981",
  ب: "#E11D48",
  ج: "#14B8A6",
  د: "#EA580C",
  ه: "#06B6D4",
  و: "#4ADE80",
  ز: "#0EA5E9",
  ح: "#5EEAD4",
  ط: "#3B82F6",
  ي: "#155E75",
  ك: "#6366F1",
  م: "#1E40AF",
  ل: "#8B5CF6",
  ص: "#818CF8",
  ن: "#A855F7",
  س: "#3498db",
  ع: "#D946EF",
  ف: "#FB7185",
  ق: "#EC4899",
  ر: "#FB7185",
  ش: "#F43F5E",
  ث: "#44403C",
  خ: "#282830",
  ذ: "#e74c3c",
  ظ: "#953163",
  غ: "#15803D",
}

/** The colour behind a name without a picture, by the name's first letter in lower case. */
export const colorBasedOnAlphabet = (letter: string) => ({ color: letterColors[letter] ?? "#b33939" })

const statusColors: Readonly<Record<string, string>> = {
  approved: palette.green,
  pending: "#ffd700",
  rejected: palette.danger,
  processing: palette.blue,
}

/** The colour of a sales order's status; undefined where the text keeps its own. */
export const statusColor = (status?: string | null) => (status ? statusColors[status] : palette.white)
