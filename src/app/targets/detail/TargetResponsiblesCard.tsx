/*
 * Lists the people responsible for a target, with a star next to a principal. The order comes from
 * responsibleIdsPrincipalFirst, and each id is then matched with its links to find the name and
 * the star.
 */
import StarIcon from '@mui/icons-material/Star';
import { List, ListItem, Paper, Tooltip, Typography } from '@mui/material';
import type { TargetRecord } from '../../../client/records/target';
import { codeAndNameOrDash } from '../../../text/cells';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { isPrincipal, responsibleIdsPrincipalFirst } from '../targetResponsibles';

/** Users responsible for the target, the principal first. */
export function TargetResponsiblesCard({ target, words }: { target: TargetRecord; words: PortalWords }) {
  const links = target.responsaveis;
  // Several links may belong to one user: the first gives the name, and one principal link among
  // them is enough for the star. If user 7 has a plain link followed by a principal one, the name
  // comes from the plain link and the star is still shown.
  const people = responsibleIdsPrincipalFirst(links).map((id) => {
    const own = links.filter((link) => link.usuario_id === id);
    const name = codeAndNameOrDash(own[0]?.codigo_identificacao, own[0]?.nome);
    return { id, name, isPrincipal: own.some(isPrincipal) };
  });
  // The height is capped, so longer lists scroll. The list can take the focus from the fourth
  // person on; with three or fewer, tabIndex stays undefined and adds no needless tab stop.
  return (
    <Paper component="section" variant="outlined" sx={{ p: 2 }}>
      <Typography component="h2" variant="h6" sx={{ mb: 1 }}>
        {words.Responsibles}
      </Typography>
      {people.length === 0 && <Typography>Sem {words.responsibles}.</Typography>}
      {/* tabIndex makes the list scrollable by keyboard */}
      <List
        dense
        disablePadding
        tabIndex={people.length > 3 ? 0 : undefined}
        sx={{ maxHeight: 138, overflowY: 'auto' }}
      >
        {people.map((person) => (
          <ListItem key={person.id} disableGutters sx={{ gap: 1 }}>
            <Tooltip title={person.name}>
              <Typography noWrap>{person.name}</Typography>
            </Tooltip>
            {person.isPrincipal && (
              <StarIcon
                color="warning"
                fontSize="small"
                titleAccess={`${words.Responsible} principal: ${person.name}`}
              />
            )}
          </ListItem>
        ))}
      </List>
    </Paper>
  );
}
