/**
 * Operations as a shell may carry them out: without whatever the pages can do without. What is left out here is missing on
 * every day that is tried with this phone.
 */
export type Sparing<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (...call: infer Call) => Promise<infer Result>
    ? (...call: Call) => Promise<Partial<Result>>
    : never;
};
