/*
 * Shows who is responsible for a target as a compact button, which opens a popover with the full
 * list. Both come from the same displayed list, so the button's name is the popover's first entry.
 * The only state is the button element that the popover is anchored to; null means closed. Clicks
 * and keys are stopped in the popover too, since React passes events from a portal on to the
 * surrounding row or card.
 */
import { Button, Chip, List, ListItem, ListItemText, Popover, Typography } from '@mui/material';
import { type SyntheticEvent, useState } from 'react';
import { codeAndNameOrDash } from '../../text/cells';
import type { PortalWords } from '../core/vocabulary/portalWords';
import { displayedTargetResponsibles, isPrincipal, type WithResponsibles } from './targetResponsibles';

interface TargetResponsiblesSummaryProps {
  target: WithResponsibles & { nome: string; codigo_externo: string | null };
  words: PortalWords;
  /** Layout for cards: right-aligned, beside a label. */
  mobile?: boolean;
  /** Adds the code and role of the first responsible user. */
  detailed?: boolean;
}

/** Prevents the row or card around the summary from opening the target. */
const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

/** Names a target's first responsible user, and lists all of them on press. */
export function TargetResponsiblesSummary(props: TargetResponsiblesSummaryProps) {
  const { target, words, mobile = false, detailed = false } = props;
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const responsibles = displayedTargetResponsibles(target);
  const [first] = responsibles;
  // Without anyone to list there is nothing to open, so plain text takes the button's place.
  if (!first) {
    return (
      <Typography variant="body2" color="textSecondary" noWrap>
        Sem {words.responsibles}
      </Typography>
    );
  }

  // Used only in the labels for screen readers; an empty name falls through to the external code,
  // then to the Portal's word for a target.
  const targetName = target.nome || target.codigo_externo || words.Target;
  const count = responsibles.length;
  const countedWord = count === 1 ? words.responsible : words.responsibles;
  const codeAndName = [first.codigo_identificacao, first.nome].filter(Boolean);
  // With code 12 and name Ana, the detailed form reads "12 - Ana" and the short one "Ana", the
  // last part present. A user without a name shows the code, and one with neither shows the
  // Portal's word.
  const firstName = (detailed ? codeAndName.join(' - ') : codeAndName.at(-1)) || words.Responsible;
  const role = detailed && isPrincipal(first) && 'Principal';
  // Counts those beyond the first: three give "+2", while one gives false, which is neither drawn
  // nor read out.
  const more = count > 1 && `+${count - 1}`;
  // Must join the same parts in the same order as the button draws them, for example "12 - Ana
  // Principal +2".
  const seen = [firstName, role, more].filter(Boolean).join(' ');
  const horizontal = mobile ? 'right' : 'left';
  const isWrapping = mobile && detailed;
  return (
    <>
      <Button
        size="small"
        color="inherit"
        // starts with the visible text, so that voice control finds the button
        aria-label={`${seen}. Ver ${count} ${countedWord} de ${targetName}`}
        aria-haspopup="dialog"
        onClick={(event) => {
          event.stopPropagation();
          // The button itself, even if the press landed on the text or a chip inside it.
          setAnchor(event.currentTarget);
        }}
        onKeyDown={stopPropagation}
        sx={{
          minWidth: 0,
          maxWidth: '100%',
          px: 0.5,
          textAlign: horizontal,
          ml: mobile ? 'auto' : -0.5,
          ...(isWrapping && { flexWrap: 'wrap', justifyContent: 'flex-end' }),
        }}
      >
        <Typography component="span" variant="body2" noWrap={!isWrapping}>
          {firstName}
        </Typography>
        {role && <Chip size="small" variant="outlined" label={role} sx={{ ml: 0.5, flexShrink: 0 }} />}
        {more && <Chip size="small" label={more} sx={{ ml: 0.5, flexShrink: 0 }} />}
      </Button>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={() => setAnchor(null)}
        onClick={stopPropagation}
        onKeyDown={stopPropagation}
        anchorOrigin={{ vertical: 'bottom', horizontal }}
        transformOrigin={{ vertical: 'top', horizontal }}
        slotProps={{
          paper: {
            role: 'dialog',
            'aria-label': `${words.Responsibles} de ${targetName}`,
            sx: { width: 320, maxWidth: 'calc(100vw - 24px)', p: 2 },
          },
        }}
      >
        <Typography component="h2" variant="subtitle1">
          {words.Responsibles}
        </Typography>
        <List dense disablePadding>
          {responsibles.map((link) => {
            const name = codeAndNameOrDash(link.codigo_identificacao, link.nome);
            return (
              <ListItem key={link.usuario_id} disableGutters>
                <ListItemText primary={name} />
                {isPrincipal(link) && <Chip size="small" variant="outlined" label="Principal" />}
              </ListItem>
            );
          })}
        </List>
      </Popover>
    </>
  );
}
