/**
 * Operations whose results may lack members that the pages can do without. This phone always leaves them out, so that
 * every test shows whether the pages cope.
 */
export type MinimalResults<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (...call: infer Call) => Promise<infer Result>
    ? (...call: Call) => Promise<Partial<Result>>
    : never;
};
