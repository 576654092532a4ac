/** Why a file didn't arrive. */
export class UploadError extends Error {
  constructor(
    message: string,
    /** "refused": it will never be taken. "unreached": nobody could be asked. Otherwise it may work the next time. */
    readonly reason: "refused" | "unreached" | "failed" = "failed",
  ) {
    super(message)
  }
}
