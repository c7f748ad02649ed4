/*
 * Renders the top of a question card: a round number badge, the title with a red asterisk if an
 * answer is required, and a row of chips. The title and chips come from props, while the number
 * comes from a context that the surrounding list can provide. The badge is shown only on the
 * narrowest screens and is hidden from screen readers, which get the title as a heading.
 */
import { Box, Chip, Stack, Typography } from '@mui/material';
import { createContext, useContext } from 'react';
import type { RunnerQuestionCardProps } from './cardProps';
import { questionTitleId } from './fieldNames';
import { buildQuestionChipLabels } from './questionTexts';

/**
 * Number of a question among the visible ones of its section, from 1. A context, as a prop would re-render all
 * following cards when a question appears.
 */
export const QuestionNumberContext = createContext(1);

type QuestionHeaderProps = Pick<RunnerQuestionCardProps, 'question' | 'required' | 'isTrial'>;

export function QuestionHeader({ question, required, isTrial }: QuestionHeaderProps) {
  // Each label also serves as the React key of its chip, so the labels of one question must
  // differ. An empty list renders no row, which avoids a stray margin.
  const chips = buildQuestionChipLabels(question, isTrial);
  return (
    <div>
      <Stack direction="row">
        <Box
          aria-hidden
          sx={{
            display: { xs: 'grid', sm: 'none' },
            placeItems: 'center',
            flexShrink: 0,
            width: 22,
            height: 22,
            mt: '2px',
            mr: 1,
            borderRadius: '50%',
            bgcolor: 'primary.main',
            color: 'common.white',
            fontSize: '0.75rem',
            fontWeight: 600,
          }}
        >
          <QuestionNumberText />
        </Box>
        <Typography
          id={questionTitleId(question)}
          component="h3"
          sx={{
            fontSize: '1.0625rem',
            fontWeight: 600,
            lineHeight: 1.5,
            overflowWrap: 'anywhere',
            minWidth: 0,
          }}
        >
          {question.titulo}
          {required && (
            <Box component="span" sx={{ color: 'error.main' }}>
              {' *'}
            </Box>
          )}
        </Typography>
      </Stack>
      {chips.length > 0 && (
        <Stack direction="row" useFlexGap spacing={0.75} sx={{ flexWrap: 'wrap', mt: 1 }}>
          {chips.map((chip) => (
            <Chip key={chip} size="small" variant="outlined" label={chip} />
          ))}
        </Stack>
      )}
    </div>
  );
}

/**
 * A component of its own so that only this text subscribes to the context. If `QuestionHeader`
 * read it, each change of number would render the whole header again. Without a provider it shows
 * 1.
 */
const QuestionNumberText = () => useContext(QuestionNumberContext);
