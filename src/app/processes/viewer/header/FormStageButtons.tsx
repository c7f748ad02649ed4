/*
 * Renders a row of chips for jumping between the stages that share the selected form, with a text
 * that counts them. The stages come from the graph in the view, and a click goes back through the
 * view's actions, so the pressed chip follows the common selection even if that was changed
 * elsewhere.
 */
import { Box, Chip, Typography } from '@mui/material';
import { inflect, phrase } from '../../../../text/words/agreement';
import { findStagesWithSelectedForm } from '../view/selection';
import type { FlowView } from '../view/useFlowDiagram';

/** Buttons for the stages that use the form, if there are several. */
export function FormStageButtons({ view }: { view: FlowView }) {
  const { graph, words, selected, act } = view;
  const stages = findStagesWithSelectedForm(graph);
  // One stage leaves nothing to choose from.
  if (stages.length < 2) return null;
  return (
    <Box
      id="bar-selecao-etapa-contextual"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 2,
        py: 0.75,
        px: { xs: 1.5, sm: 2 },
        borderBottom: 1,
        borderColor: 'divider',
      }}
    >
      <Box sx={{ flex: 1, display: 'flex', gap: 1, alignItems: 'center', overflowX: 'auto', p: 0.5 }}>
        <Typography variant="body2" sx={{ flexShrink: 0 }}>
          Focar etapa {phrase('da', words.form)}:
        </Typography>
        {stages.map(({ id, nome }, index) => {
          // The kind is compared as well as the id, since the selection may be something other
          // than a stage. Clicking the pressed chip clears the selection, so each chip works as a
          // toggle. A stage without a name is numbered by its place in this row: the second
          // becomes "Etapa 2".
          const isSelected = selected?.kind === 'stage' && selected.item.id === id;
          return (
            <Chip
              key={id}
              label={nome || `Etapa ${index + 1}`}
              color={isSelected ? 'primary' : 'default'}
              aria-pressed={isSelected}
              onClick={() => (isSelected ? act.clear() : act.select({ kind: 'stage', id }))}
              sx={{ flexShrink: 0 }}
            />
          );
        })}
      </Box>
      <Typography
        variant="body2"
        color="textSecondary"
        sx={{ flexShrink: 0, maxWidth: '35%', textAlign: 'right', display: { xs: 'none', sm: 'block' } }}
      >
        {words.Form} {inflect('reutilizada', words.form)} em {stages.length} etapas deste processo
      </Typography>
    </Box>
  );
}
