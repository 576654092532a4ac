let awaited = 0

/** Opens another application and waits for its result, such as to share, show or choose a file. */
export const askOtherApp = async <Answer>(ask: () => Promise<Answer>) => {
  awaited++
  try {
    return await ask()
  } finally {
    awaited--
  }
}

export const isOtherAppAwaited = () => awaited > 0
