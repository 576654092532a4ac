/** Why a file didn't arrive. */
export class UploadError extends Error {
  constructor(
    message: string,
    /** "refused": it will never be accepted. "unreached": no server answered. "failed": retry later. */
    readonly reason: "refused" | "unreached" | "failed" = "failed",
  ) {
    super(message)
  }
}
