import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Accordion, AccordionDetails, AccordionSummary, Chip, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';

interface CollapsibleSettingsProps {
  title: string;
  /** Current settings in a few words or chips, visible even while the block is collapsed. */
  summary: ReactNode;
  /** Longer text below the summary. */
  explanation?: string;
  startsOpen?: boolean;
  /** Whether the block has unsaved edits of its own. */
  isPending?: boolean;
  children: ReactNode;
}

export function CollapsibleSettings(props: CollapsibleSettingsProps) {
  const { title, summary, explanation, startsOpen = false, isPending = false, children } = props;
  const id = useId();
  return (
    <Accordion
      variant="outlined"
      disableGutters
      defaultExpanded={startsOpen}
      // stays mounted once opened, as a number field may contain invalid text that the user must correct
      slotProps={{ transition: { mountOnEnter: true } }}
      sx={{
        '&&': { borderRadius: 1 },
        '&::before': { display: 'none' },
        borderColor: isPending ? 'warning.main' : undefined,
      }}
    >
      <AccordionSummary id={id} aria-controls={`${id}-fields`} expandIcon={<ExpandMoreIcon />}>
        <div>
          <Stack direction="row" useFlexGap sx={{ flexWrap: 'wrap', alignItems: 'center', gap: 0.75 }}>
            <Typography variant="subtitle2" component="span">
              {title}
            </Typography>
            {typeof summary === 'string' ? <Chip size="small" label={summary} /> : summary}
          </Stack>
          {explanation && (
            <Typography variant="body2" color="textSecondary">
              {explanation}
            </Typography>
          )}
        </div>
      </AccordionSummary>
      <AccordionDetails>
        <Stack spacing={2}>{children}</Stack>
      </AccordionDetails>
    </Accordion>
  );
}
