/*
 * Displays one target as a card instead of a table row. The name and code are unconditional, while
 * the other parts follow the keys in visible, so a choice of columns also applies to cards. The
 * card holds no state: opening, editing and inactivating are left to the callbacks it is given.
 */
import { Button, Stack, Typography } from '@mui/material';
import type { TargetRecord } from '../../../client/records/target';
import { CardLine } from '../../core/grid/cards/CardLine';
import { RecordCard } from '../../core/grid/cards/RecordCard';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { normalizeClassifications } from '../../core/widgets/chips/classifications';
import { activeStatusChip } from '../activeStatus';
import { TargetResponsiblesSummary } from '../TargetResponsiblesSummary';
import { textOrDash } from '../targetRecord';
import { targetCardLines } from './targetCardLines';

interface TargetCardProps {
  target: TargetRecord;
  words: PortalWords;
  /** The keys of the columns that a table would show. */
  visible: string[];
  onOpen: () => void;
  /** Absent where the user may not. */
  onEdit?: () => void;
  /**
   * Like onEdit, its absence removes the button. The card checks no permissions itself, so the
   * caller must leave the callback out.
   */
  onInactivate?: () => void;
}

export function TargetCard(props: TargetCardProps) {
  const { target, words, visible, onOpen, onEdit, onInactivate } = props;
  // Without either callback this is undefined, not an empty fragment. A fragment would count as
  // present wherever RecordCard tests for actions.
  const actions = (onEdit || onInactivate) && (
    <>
      {onEdit && (
        <Button variant="outlined" onClick={onEdit} sx={TOUCHABLE}>
          Editar
        </Button>
      )}
      {onInactivate && (
        <Button variant="outlined" color="error" onClick={onInactivate} sx={TOUCHABLE}>
          Inativar
        </Button>
      )}
    </>
  );
  // The keys ativo, classificacoes and responsaveis are handled here, each with its own display,
  // and targetCardLines supplies the remaining lines. Those lines use their label as React key, so
  // two lines of one card must not share a label.
  return (
    <RecordCard onOpen={onOpen} actions={actions}>
      <Stack direction="row" spacing={1} sx={{ justifyContent: 'space-between' }}>
        <div>
          <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
            {textOrDash(target.nome)}
          </Typography>
          <Typography variant="body2" color="textSecondary">
            Código: {textOrDash(target.codigo_externo)}
          </Typography>
        </div>
        {visible.includes('ativo') && activeStatusChip(target.ativo)}
      </Stack>
      {visible.includes('classificacoes') && (
        <ClassificationChips
          classifications={normalizeClassifications(target)}
          emptyLabel={`Sem ${words.classification}`}
          adaptive
        />
      )}
      {visible.includes('responsaveis') && (
        <CardLine label={words.Responsibles}>
          <TargetResponsiblesSummary target={target} words={words} mobile />
        </CardLine>
      )}
      {targetCardLines(target, visible).map(({ label, value }) => (
        <CardLine key={label} label={label}>
          {value}
        </CardLine>
      ))}
    </RecordCard>
  );
}

/**
 * Plain numbers in sx are pixels here, so each button stays at least 44 px wide and high for
 * touch.
 */
const TOUCHABLE = { minWidth: 44, minHeight: 44 };
