import { useEffect, useEffectEvent, useState } from 'react';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { isFormDirty } from '../../../core/widgets/forms/formState';
import { stillThere } from '../builderItems';

/**
 * Changes the form on the server. One change runs after the other: each is given the form as it is once the one before
 * has ended. Answers whether it went well, after the form has been read again; a failure is told here.
 */
export type Execute = (change: (newest: FormBuilderData) => Promise<unknown>) => Promise<boolean>;

/** What every panel of the builder is given. */
export interface PanelTools {
  data: FormBuilderData;
  /** A change runs, or the person may only read. */
  disabled: boolean;
  execute: Execute;
  /** The builder asks before it drops what a panel holds unsaved; `key` names the panel. */
  onDirtyChange: (key: string, dirty: boolean) => void;
}

export function useDirtyRegistration(
  key: string,
  dirty: boolean,
  onDirtyChange: PanelTools['onDirtyChange'],
) {
  const report = useEffectEvent(onDirtyChange);
  useEffect(() => {
    report(key, dirty);
    return () => report(key, false);
  }, [key, dirty]);
}

interface EditedRecord<Values> {
  key: string;
  /** The record within the form; nothing once somebody has deleted it. */
  find: (data: FormBuilderData) => Values | undefined;
  save: (values: Values) => Promise<unknown>;
}

/**
 * What one person has changed of one record, laid over the record as the server has it. So colleagues may change other
 * fields of it meanwhile: theirs show at once, and saving takes nothing of theirs back.
 */
export function useRecordEdits<Values extends object>(
  { data, disabled, execute, onDirtyChange }: PanelTools,
  { key, find, save }: EditedRecord<Values>,
) {
  const [edits, setEdits] = useState<Partial<Values>>({});
  // a panel is drawn only while its record is there
  const saved = find(data) as Values;
  const values: Values = { ...saved, ...edits };
  const dirty = isFormDirty(saved, values);
  useDirtyRegistration(key, dirty, onDirtyChange);

  return {
    values,
    dirty,
    disabled,
    change: (changed: Partial<Values>) =>
      setEdits((current) => differences(saved, { ...current, ...changed })),
    async save() {
      const isSaved = await execute(async (newest) => {
        await save({ ...stillThere(find(newest)), ...edits });
      });
      // what was typed while the save was on its way is still to be saved
      if (isSaved) setEdits((current) => (current === edits ? {} : current));
      return isSaved;
    },
  };
}

/** A field that is as it was again has not been changed: what a colleague makes of it later must show. */
function differences<Values extends object>(saved: Values, edits: Partial<Values>): Partial<Values> {
  const names = Object.keys(edits) as (keyof Values)[];
  return Object.fromEntries(
    names.filter((name) => isFormDirty(saved[name], edits[name])).map((name) => [name, edits[name]]),
  ) as Partial<Values>;
}
