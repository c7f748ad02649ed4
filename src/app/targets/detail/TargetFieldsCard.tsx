/*
 * Shows the main data of a target as a list of labels and values, under a heading with its active
 * status. Which fields appear, and their labels and texts, comes from visibleTargetDetailFields,
 * which gets the target and the Portal's vocabulary. Classifications are the one field drawn as
 * chips instead of text. The map button at the end decides for itself whether it appears.
 */
import { Box, Paper, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { TargetRecord } from '../../../client/records/target';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { usePortalVocabulary } from '../../core/vocabulary/usePortalWords';
import { activeStatusChip } from '../../core/widgets/chips/activeStatus';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { visibleTargetDetailFields } from './mainData';
import { TargetMapButton } from './TargetMapButton';

/** The fields of a target that the Portal's settings make visible. */
export function TargetFieldsCard({ target, words }: { target: TargetRecord; words: PortalWords }) {
  // Without any visible field a sentence says so, while the heading, status and map button remain.
  const fields = visibleTargetDetailFields(target, usePortalVocabulary().vocabulary);
  return (
    <Paper component="section" variant="outlined" sx={{ p: 2 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, mb: 1.5 }}>
        <Typography component="h2" variant="h6">
          Dados principais
        </Typography>
        {activeStatusChip(target.ativo)}
      </Box>
      {fields.length === 0 && <Typography>Nenhum campo foi configurado para exibição.</Typography>}
      <Box
        component="dl"
        sx={{ display: 'grid', gap: 2, gridTemplateColumns: { xs: '1fr', sm: '1fr 1fr' }, m: 0 }}
      >
        {fields.map(({ key, label, text }) => (
          <DetailField key={key} label={label}>
            {key === 'classificacoes' ? <TargetClassifications target={target} words={words} /> : text}
          </DetailField>
        ))}
      </Box>
      <TargetMapButton target={target} words={words} />
    </Paper>
  );
}

/**
 * Each label and value pair sits in one grid cell; HTML allows such a wrapper around dt and dd
 * inside a dl. pre-line keeps the line breaks of multi-line values, and the zero minimum width
 * lets long words break inside the cell.
 */
function DetailField({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Box sx={{ minWidth: 0 }}>
      <Typography component="dt" variant="caption" color="textSecondary">
        {label}
      </Typography>
      <Typography
        component="dd"
        sx={{ m: 0, fontWeight: 600, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}
      >
        {children}
      </Typography>
    </Box>
  );
}

/**
 * Reads the classifications from the target itself, so the text prepared for this field isn't
 * used.
 */
function TargetClassifications({ target, words }: { target: TargetRecord; words: PortalWords }) {
  return (
    <ClassificationChips
      classifications={target.classificacoes}
      maxVisible={12}
      wraps
      emptyLabel={`Nenhum vínculo em ${words.classifications}.`}
    />
  );
}
