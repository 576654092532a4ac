import { lazy, Suspense, useEffect, useState } from "react"
import { drawLinesWith, type PrintedLine } from "../../platform/printer"

// Loaded when something is printed for the first time.
const DrawnLines = lazy(() => import("./drawn-lines"))

export type Drawing = {
  lines: readonly PrintedLine[]
  drawn: (pictures: readonly string[]) => void
  failed: (error: unknown) => void
}

/** Renders text printouts behind the screens while pictures are made of them. */
export const TextPrintout = () => {
  const [drawing, setDrawing] = useState<Drawing>()
  useEffect(() => {
    drawLinesWith((lines) =>
      new Promise<readonly string[]>((drawn, failed) => setDrawing({ lines, drawn, failed })).finally(() =>
        setDrawing(undefined),
      ),
    )
    return () => drawLinesWith(undefined)
  }, [])
  return drawing ? (
    <Suspense>
      <DrawnLines {...drawing} />
    </Suspense>
  ) : null
}
