/*
 * Renders the bottom row of a stage card from counts and flags already stored on the stage record.
 * The dot's colour combines the stage's own state with that of its automation, while the text
 * beside it depends on the stage alone. The two counters on the right are left out when they are
 * zero. The count wording is exported, so that the list of target actions uses the same phrase.
 */
import AccountTreeIcon from '@mui/icons-material/AccountTree';
import TouchAppIcon from '@mui/icons-material/TouchApp';
import { Box, Tooltip } from '@mui/material';
import type { FlowStage } from '../../../../../form/records/processRecords';
import { phrase } from '../../../../../text/words/agreement';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { formatAutomationStatus } from '../../formatAutomationStatus';

/** Shows whether the stage is active, and how many actions it triggers. */
export function StageFooter({ stage, words }: { stage: FlowStage; words: PortalWords }) {
  const {
    ativo,
    automacao_id,
    automacao_ativa,
    total_acoes_criar_execucao: created,
    total_acoes_alvo,
  } = stage;
  // Undefined means the status is unknown. The title is then `false`, and the tooltip doesn't
  // open.
  const isAutomationKnown = automacao_ativa !== undefined;
  // An unknown automation status counts as active, so an active stage with `automacao_ativa`
  // undefined gets the green dot.
  const runs = ativo && (automacao_ativa ?? true);
  // Amber marks an automation that exists but doesn't run: with `ativo` true, `automacao_ativa`
  // false and an id present, `runs` is false and the id picks '#d97706'. Without an id the dot is
  // grey.
  const automation = runs ? 'success.main' : automacao_id ? '#d97706' : 'action.disabled';
  return (
    <Box
      className="details"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: '10px',
        mt: 'auto',
        font: '500 11px/18px "Inter Variable", sans-serif',
        color: 'text.secondary',
        '& > span': { display: 'flex', alignItems: 'center', gap: '4px' },
        '& svg': { fontSize: 14 },
      }}
    >
      <Tooltip describeChild title={isAutomationKnown && `Automação: ${formatAutomationStatus(stage)}`}>
        <span>
          <Box
            component="span"
            sx={{ width: 8, height: 8, borderRadius: '50%', flexShrink: 0, bgcolor: automation }}
          />
          {ativo ? 'Ativo' : 'Inativo'}
        </span>
      </Tooltip>
      <Box component="span" sx={{ flex: 1 }} />
      {created > 0 && (
        <Tooltip
          describeChild
          title={`${created} ${created === 1 ? 'ação que cria' : 'ações que criam'} ${words.execution}`}
        >
          <span>
            <AccountTreeIcon />
            {created} {created === 1 ? 'conexão' : 'conexões'} de saída
          </span>
        </Tooltip>
      )}
      {total_acoes_alvo > 0 && (
        <Tooltip describeChild title={formatTargetActionCount(total_acoes_alvo, words)}>
          <span>
            <TouchAppIcon />
            {total_acoes_alvo}
          </span>
        </Tooltip>
      )}
    </Box>
  );
}

/**
 * Only 1 takes the singular, so 0 gives "0 ações".
 */
export const formatTargetActionCount = (count: number, words: PortalWords) =>
  `${count} ${count === 1 ? 'ação' : 'ações'} ${phrase('na', words.target)}`;
