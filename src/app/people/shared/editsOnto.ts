/**
 * What is sent when a record is saved whole: the fields that were edited, and all others as they are now. So whoever
 * corrects a name doesn't undo what somebody else has decided since the form was opened.
 */
export function editsOnto<Values extends object>(now: Values, before: Values, edited: Values): Values {
  const isEdited = (key: string) => edited[key as keyof Values] !== before[key as keyof Values];
  const edits = Object.fromEntries(Object.entries(edited).filter(([key]) => isEdited(key)));
  return { ...now, ...edits };
}
