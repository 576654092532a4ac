const longest = 100

/** The name without characters that lead elsewhere or that a file system refuses. The ending stays. */
export const safeFileName = (name: string) => {
  const safe = name
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go.
    .replace(/[\u0000-\u001f\u007f/\\:*?"<>|%#]+/g, "_")
    .replace(/^[.\s]+|[.\s]+$/g, "")
  const ending = /\.[^.]{1,10}$/.exec(safe)?.[0] ?? ""
  return safe.slice(0, safe.length - ending.length).slice(0, longest - ending.length) + ending || "file"
}
