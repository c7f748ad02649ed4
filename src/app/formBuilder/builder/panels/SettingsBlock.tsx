import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Accordion, AccordionDetails, AccordionSummary, Chip, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';

interface SettingsBlockProps {
  title: string;
  /** What the settings come to, for whoever doesn't open them: in a word or two, or as badges of one's own. */
  summary: ReactNode;
  /** The same at length. */
  explanation?: string;
  startsOpen?: boolean;
  /** Something in it waits to be saved by itself. */
  isPending?: boolean;
  children: ReactNode;
}

export function SettingsBlock(props: SettingsBlockProps) {
  const { title, summary, explanation, startsOpen = false, isPending = false, children } = props;
  const id = useId();
  return (
    <Accordion
      variant="outlined"
      disableGutters
      defaultExpanded={startsOpen}
      // once opened, its fields stay: a number in them may still have to be corrected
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
