/** Waits for something that comes by itself. If it never does, the test's time is up. */
export const until = async (isTrue: () => unknown) => {
  while (!isTrue()) await new Promise((resolve) => setTimeout(resolve, 10))
}
