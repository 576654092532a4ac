let awaited = 0

/** Asks another application for something: to share, to show a file, to let one be chosen. */
export const askOtherApp = async <Answer>(ask: () => Promise<Answer>) => {
  awaited++
  try {
    return await ask()
  } finally {
    awaited--
  }
}

export const isOtherAppAwaited = () => awaited > 0
