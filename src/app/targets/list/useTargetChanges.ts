import { useState } from 'react';
import type { TargetRecord, TargetSave } from '../../../client/records/target';
import { codeAndNameOrDash } from '../../../text/cells';
import { agree, phrase } from '../../../text/words/agreement';
import { lowerFirst } from '../../../text/words/casing';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import { usePortalWords } from '../../core/vocabulary/usePortalNomenclature';
import { newTargets } from '../form/newTargets';
import { SAVED_TARGET } from '../form/savedTarget';
import { useCatalogueRenewal } from '../phone/useCatalogueRenewal';

/** Creating, editing and inactivating targets, from the list as from the phone's screen. */
export function useTargetChanges() {
  const { target } = usePortalWords(lowerFirst);
  const [create] = useState(newTargets);
  const { renewAfterChange } = useCatalogueRenewal();
  return useRecordChanges<TargetRecord, TargetSave>({
    endpoint: '/alvos',
    create,
    ...SAVED_TARGET,
    changes: 'target',
    onChanged: renewAfterChange,
    removal: {
      title: 'Confirmar inativação',
      message: ({ codigo_externo, nome }) =>
        `${phrase('A', target)} ${codeAndNameOrDash(codigo_externo, nome)} será ${agree('inativada', target)} e deixará de aparecer para novas operações.`,
    },
  });
}

export type TargetChanges = ReturnType<typeof useTargetChanges>;
