export const isDateText = (value: unknown) => typeof value === 'string' && !Number.isNaN(Date.parse(value));

export const jsonBytes = (value: unknown) => new TextEncoder().encode(JSON.stringify(value)).length;

export const hasPassed = (moment: string) => Date.now() >= Date.parse(moment);
