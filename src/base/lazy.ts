/** Wraps a function whose module is imported on the first call, which keeps that module out of the start-up. */
export const lazy =
  <Args extends unknown[], Result>(load: () => Promise<(...args: Args) => Result>) =>
  async (...args: Args): Promise<Awaited<Result>> =>
    await (
      await load()
    )(...args)
