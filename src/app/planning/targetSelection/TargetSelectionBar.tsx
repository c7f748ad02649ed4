/*
 * Shows the size of the target selection and the buttons that change it in bulk. A batch for one
 * executor can take all results of the current filters, either as a stored filter or, if people
 * are filtered, as targets read from all pages. For form applications, another button loads the
 * ids of all results and toggles them together. The selection itself stays in the `choice` object,
 * which these components change by sending it actions.
 */
import { Button, Stack, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { id, record } from '../../../text/data/schema';
import { countText } from '../../../text/numbers';
import { phrase } from '../../../text/words/agreement';
import { cacheKeys } from '../../core/cacheKeys';
import { readListPage } from '../../core/grid/lists/readListPage';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { useAuth } from '../../core/session/authContext';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { showErrorNotice } from '../../core/widgets/notices/notice';
import { SELECTABLE_TARGET_ENDPOINTS } from './offered/selectionSource';
import { toStoredFilters } from './selectionFilters';
import { isTargetSelected } from './selectionState';
import { isTargetSelectable } from './targetChoice';
import type { TargetSelection } from './useTargetSelection';

interface TargetSelectionBarProps {
  choice: TargetSelection;
  words: PortalWords;
}

/**
 * Groups digits the Brazilian way, so 1234 is shown as 1.234.
 */
const formatCount = (count: number) => count.toLocaleString('pt-BR');

/** Shows how many targets are selected, with buttons to select all results of the filters or none. */
export function TargetSelectionBar({ choice, words }: TargetSelectionBarProps) {
  const { selection, count, rows } = choice;
  const offersAll = canSelectAllResults(choice);
  // For form applications the bar stays even with nothing selected, as its toggle button is the
  // way to select all results.
  if (count === 0 && !offersAll && choice.source.type !== 'FORM_APPLICATION') return null;
  return (
    <Stack
      direction="row"
      useFlexGap
      spacing={1}
      sx={{ flexWrap: 'wrap', alignItems: 'center', px: 1, py: 0.5 }}
    >
      {/* new filters change the key, so the old button unmounts and aborts its request */}
      {offersAll && (
        <SelectAllResultsButton key={JSON.stringify(choice.filters.params)} choice={choice} words={words} />
      )}
      <Typography variant="body2" sx={{ fontWeight: 700 }} role="status">
        {selection.capture
          ? countText(count, 'resultado selecionado', 'resultados selecionados')
          : `${formatCount(count)} selecionado(s)`}
      </Typography>
      {choice.source.type === 'FORM_APPLICATION' && <ToggleAllResultsButton choice={choice} />}
      <Button disabled={count === 0} onClick={rows.clear}>
        Limpar seleção
      </Button>
    </Stack>
  );
}

/** False if each target gets its own executor, as the planner must then look at each. */
function canSelectAllResults({ source, selection, showsUnavailable, showsSelected, list }: TargetSelection) {
  // The type must be tested first, as only the batch source has an `executorMode`.
  const isForOnePerson = source.type === 'BATCH_EXECUTION' && source.executorMode === 'EXECUTOR_SELECIONADO';
  // The total is compared with the selectable targets already loaded. With 45 results and 20
  // selectable rows on the page, 45 > 20 offers the button. With 12 results that are all
  // selectable and loaded, 12 > 12 hides it, as the rows can be selected directly. Rows that
  // aren't loaded yet count as none.
  return (
    isForOnePerson &&
    !selection.capture &&
    !showsUnavailable &&
    !showsSelected &&
    list.total > (list.rows ?? []).filter(isTargetSelectable).length
  );
}

function SelectAllResultsButton({ choice, words }: TargetSelectionBarProps) {
  const { filters, list, isOutdated, change } = choice;
  const { busy, run } = useBusyAction();
  const reading = useRef<AbortController | null>(null);
  // The cleanup reads the ref only on unmount, so it aborts the latest request rather than the
  // null of the first render.
  useEffect(() => () => reading.current?.abort(), []);

  async function selectAllResults() {
    // a batch can't be sent with a filter by person, so the results are loaded and selected one by one
    const isByPeople = (filters.values.responsavel_ativo_usuario_ids ?? []).length > 0;
    // One chosen person is enough to take the slower way through all pages. Without any, the
    // filter itself becomes the selection and no target is loaded.
    if (!isByPeople) {
      const captured = toStoredFilters(filters.params);
      // The total is stored with the filter because no ids are known from which a count could be
      // made.
      return change({ type: 'resultsCaptured', filters: captured, total: list.total });
    }
    // Each reading needs a new controller, as an aborted one stays aborted.
    reading.current = new AbortController();
    const { signal } = reading.current;
    try {
      // The selection changes only after the reading has finished, so a failure halfway leaves it
      // as it was. Targets that can't be selected are left out.
      change({ type: 'resultsRead', targets: await list.readAll(signal, { accepts: isTargetSelectable }) });
    } catch {
      // An abort comes from the unmount above, so it isn't reported as an error to the user.
      if (signal.aborted) return;
      showErrorNotice(
        `Não foi possível carregar ${phrase('todas as', words.targets)} deste filtro. Tente novamente.`,
      );
    }
  }

  return (
    <Button
      loading={busy}
      loadingPosition="start"
      startIcon={<span />}
      disabled={isOutdated}
      title="Selecionar todos os resultados filtrados, incluindo as outras páginas"
      aria-label={`Selecionar todos os ${formatCount(list.total)} resultados filtrados`}
      onClick={() => run(selectAllResults)}
    >
      {busy ? 'Carregando resultados…' : `Todos os ${formatCount(list.total)} resultados`}
    </Button>
  );
}

function ToggleAllResultsButton({
  choice: { source, selection, list, isOutdated, change },
}: Pick<TargetSelectionBarProps, 'choice'>) {
  const user = useAuth().session?.user;
  const request = { ...list.params, somente_ids: true };
  // The request is part of the key, so other filters get their own ids. The user and company ids
  // keep sessions apart, and 'ids' separates these entries from the pages of full targets.
  const { data, isFetching } = useQuery({
    queryKey: [...cacheKeys.planningChoices, 'targets', user?.id, user?.empresa_id, 'ids', request],
    queryFn: ({ signal }) =>
      readListPage(
        { endpoint: SELECTABLE_TARGET_ENDPOINTS[source.type], params: request, row: record({ id }) },
        signal,
      ),
  });
  // Empty while loading or after a failure without data, which also disables the button.
  const ids = data?.rows.map(({ id }) => id) ?? [];
  // The length is tested because `every` is true for an empty list. If only some of the ids are
  // selected, the button still says 'Selecionar'.
  const isWhole = ids.length > 0 && ids.every((id) => isTargetSelected(selection, id));
  return (
    <Button
      loading={isFetching}
      disabled={ids.length === 0 || isOutdated}
      onClick={() => change({ type: 'resultsToggled', ids })}
    >
      {isWhole ? 'Desmarcar' : 'Selecionar'} {countText(ids.length, 'resultado', 'resultados')}
    </Button>
  );
}
