/** A function that is loaded on first use. Its calls keep their order, also those that come while it loads. */
export function lazy<Args extends unknown[], Result>(load: () => Promise<(...args: Args) => Result>) {
  let loading: ReturnType<typeof load> | undefined
  const retryLater = (error: unknown) => {
    loading = undefined
    throw error
  }
  return async (...args: Args): Promise<Awaited<Result>> => {
    loading ??= load().catch(retryLater)
    return await (
      await loading
    )(...args)
  }
}
