export type Device = { address: string; name: string }
/** `rssi` is the strength of its signal in dBm: the nearer to 0, the better. */
export type FoundDevice = Device & { rssi: number }

/** An open connection to one printer. */
export type Connection = {
  /** Completes once the printer has taken the bytes. */
  write(bytes: Uint8Array): Promise<unknown>
  /** Whether the printer is still there. */
  isOpen(): Promise<boolean>
  /** Also ends a write that hangs, which then fails. */
  close(): Promise<unknown>
}

/** The phone's Bluetooth, as far as printers need it. */
export type Radio = {
  isOn(): Promise<boolean>
  /** Asks the representative; fails when it stays off. */
  switchOn(): Promise<unknown>
  paired(): Promise<Device[]>
  /** Reports each device once. Resolves when the search has ended. */
  discover(found: (device: FoundDevice) => void): Promise<unknown>
  connect(address: string, lost: () => void): Promise<Connection>
  unpair(address: string): Promise<unknown>
}

/** Red, green, blue and opacity of each pixel, row by row. */
export type Pixels = { width: number; height: number; data: Uint8ClampedArray }

/** A picture whose pixels are made a few rows at a time: those of a long receipt would fill the phone's memory. */
export type Picture = { width: number; height: number; rows(top: number, height: number): Promise<Pixels> }

/** Reads a JPEG, given as base64 text, and scales it to a width. */
export type OpenPicture = (base64: string, width: number) => Promise<Picture>
