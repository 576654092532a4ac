/** A picture in a file, with its size in pixels. */
export type PictureFile = { address: string; width: number; height: number }

export type Pdf = {
  /** Makes one page of pictures below each other, and offers it to other applications under a name. */
  share(name: string, pictures: readonly PictureFile[]): Promise<unknown>
  /** Fetches a PDF and offers it under a name. */
  shareFrom(address: string, name: string): Promise<unknown>
}
