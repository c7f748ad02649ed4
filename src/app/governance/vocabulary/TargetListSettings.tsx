/*
 * Lets an administrator choose which columns the list of targets shows by default. The choices
 * come from the list's own column definitions, so a column added there appears here too. The
 * chosen keys are in `form.colunas`, and changes go to the editor's form without being saved here.
 */
import { Button, Typography } from '@mui/material';
import { LEADING_TARGET_COLUMNS } from '../../../client/records/portal';
import { lowerCase } from '../../../text/words/casing';
import { toggleColumnKey } from '../../core/grid/columns/gridColumns';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { targetColumns } from '../../targets/list/targetColumns';
import { CheckboxGrid } from './CheckboxGrid';
import { DEFAULT_FORM, type VocabularyTabProps, wordOrDefault } from './vocabularyForm';

export function TargetListSettings({ form, change }: VocabularyTabProps) {
  // The form's words must come after the Portal's words to replace them: the labels then show a
  // new name before it is saved.
  const columns = targetColumns({
    ...usePortalWords(),
    Target: wordOrDefault(form, 'alvoSingular'),
    Classifications: wordOrDefault(form, 'classificacaoPlural'),
    Responsibles: wordOrDefault(form, 'responsaveisPlural'),
  });
  // Leading columns can't be switched off here. A click toggles the key in `colunas`, so the
  // checkbox's new state isn't needed.
  return (
    <>
      <div>
        <Typography component="h2" variant="h6">
          Colunas padrão da lista
        </Typography>
        <Typography variant="body2" color="textSecondary">
          Defina quais colunas devem ser exibidas por padrão na listagem de{' '}
          {lowerCase(wordOrDefault(form, 'alvoPlural'))}. Cada usuário ainda poderá personalizar sua própria
          visualização se desejar.
        </Typography>
      </div>
      <CheckboxGrid
        entries={columns.map(({ key, label }) => ({
          key,
          label,
          isChosen: form.colunas.includes(key),
          isFixed: LEADING_TARGET_COLUMNS.includes(key),
        }))}
        onChange={(key) => change({ colunas: toggleColumnKey(form.colunas, key) })}
      />
      <Button
        variant="outlined"
        onClick={() => change({ colunas: DEFAULT_FORM.colunas })}
        sx={{ alignSelf: 'start' }}
      >
        Restaurar padrão do Portal
      </Button>
    </>
  );
}
