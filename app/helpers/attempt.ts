/** The answer of the work, or another one where a failure is as good as "no". */
export const attempt = async <Result, Otherwise>(
  work: () => Result | Promise<Result>,
  otherwise: Otherwise,
): Promise<Result | Otherwise> => {
  try {
    return await work()
  } catch {
    return otherwise
  }
}
