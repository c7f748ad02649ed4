/*
 * Shows one card for each Portal that a user is linked to, with the user's profiles and teams
 * there. Above the cards, owners can link a support user to a further Portal; a card offers to
 * remove its link if support access created it. Both buttons just open a step in `actions`, whose
 * dialog is rendered elsewhere.
 */
import { Alert, Button, Chip, Divider, Paper, Stack, Tooltip, Typography } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type {
  GlobalIdentityDetail,
  IdentityPortal,
  IdentityPortalOption,
} from '../../../../client/records/people/globalIdentity';
import { formatCellValue, textOrDash } from '../../../../text/cells';
import { formatCnpj } from '../../../../text/cnpj';
import { CardField } from '../../../core/grid/cards/CardField';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { QueryFailure } from '../../../core/widgets/loading/QueryFailure';
import { listLinkablePortals } from '../dialogs/listLinkablePortals';
import type { GlobalUserActions } from '../useGlobalUserActions';

interface PortalsOfGlobalUserProps {
  identity: GlobalIdentityDetail;
  portals: UseQueryResult<IdentityPortalOption[]>;
  actions: GlobalUserActions | undefined;
}

/** The Portals of a user. Only support users can be linked to more: each Portal adds its other users itself. */
export function PortalsOfGlobalUser({ identity, portals, actions }: PortalsOfGlobalUserProps) {
  const { portais: links, papeis_globais: roles } = identity;
  // Needs both a reader who may make changes and a user with the support role. It also guards the
  // message about a failed Portal query, as readers who cannot link do not need that list. The
  // check for `undefined` lets the click handler below use `actions` without another one.
  const mayLink = actions !== undefined && roles.includes('SUPORTE');
  // While the Portals are loading, `portals.data` is undefined, but the button is not rendered
  // before they arrive, so it does not claim too early that none is available.
  const hasMore = listLinkablePortals(identity, portals.data).length > 0;
  // With no Portal left, the button is disabled and the tooltip says why. A disabled button fires
  // no pointer events, so the tooltip hangs on the `span` around it. The explicit `aria-label` of
  // `undefined` stops the tooltip from labelling that `span` with its title.
  return (
    <>
      <Stack direction="row" spacing={1} sx={{ justifyContent: 'space-between', alignItems: 'center' }}>
        <Typography component="h3" variant="subtitle1" sx={{ fontWeight: 700 }}>
          Portais vinculados
        </Typography>
        {mayLink && portals.data && (
          <Tooltip
            title={
              hasMore ? 'Vincular este suporte a outro Portal' : 'Não há Portal disponível para vincular'
            }
          >
            <span aria-label={undefined}>
              <Button
                variant="contained"
                disabled={!hasMore}
                onClick={() => actions.openDialog({ to: 'link', identity })}
              >
                Vincular Portal
              </Button>
            </span>
          </Tooltip>
        )}
      </Stack>
      {mayLink && <QueryFailure query={portals} />}
      {links.length === 0 && <Alert severity="info">Esta identidade não possui vínculo de Portal.</Alert>}
      {links.map((portal) => (
        <PortalCard
          key={portal.usuario_empresa_id}
          portal={portal}
          onUnlink={
            actions && portal.origem === 'SUPORTE'
              ? () => actions.openDialog({ to: 'unlink', identity, portal })
              : undefined
          }
        />
      ))}
    </>
  );
}

/**
 * The unlink button appears just when `onUnlink` is passed. The caller decides that by the
 * `origem` of the link, not by the user's present roles, so a support link can still be removed
 * after the user has lost the support role.
 */
function PortalCard({ portal, onUnlink }: { portal: IdentityPortal; onUnlink?: () => void }) {
  // `principal` here belongs to the link with the Portal. Teams have a flag of the same name,
  // which is why it is read below as `place.principal`. Flags that are not set drop out of a
  // team's text: a team "Norte" with `principal` true and `lider` false gives "Norte · principal".
  const { portal_nome, cnpj, vinculo_ativo, principal, perfis, equipes } = portal;
  return (
    <Paper variant="outlined" sx={{ p: 2 }}>
      <Stack spacing={1}>
        <div>
          <Typography component="h4" sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
            {portal_nome}
          </Typography>
          <Typography variant="body2" color="textSecondary">
            {formatCnpj(cnpj)}
          </Typography>
        </div>
        <ChipRow>
          <Chip
            size="small"
            label={vinculo_ativo ? 'Vínculo ativo' : 'Vínculo inativo'}
            color={vinculo_ativo ? 'success' : 'default'}
          />
          {principal && <Chip size="small" variant="outlined" label="Principal" />}
        </ChipRow>
        <CardField label="Portal">{portal.portal_ativo ? 'Ativo' : 'Inativo'}</CardField>
        <CardField label="Origem">{textOrDash(portal.origem)}</CardField>
        <CardField label="Criado em">{formatCellValue(portal.created_at, 'datetime')}</CardField>
        <CardField label="Atualizado em">{formatCellValue(portal.updated_at, 'datetime')}</CardField>
        {onUnlink && (
          <Button
            size="small"
            variant="outlined"
            color="error"
            onClick={onUnlink}
            sx={{ alignSelf: 'flex-end' }}
          >
            Desvincular Portal
          </Button>
        )}
        <Divider />
        <LabelledChips label="Perfis locais" chips={perfis.map(({ id, nome }) => ({ id, text: nome }))} />
        <LabelledChips
          isOutlined
          label="Estrutura local"
          chips={equipes.map(({ id, nome, ...place }) => ({
            id,
            text: [nome, place.principal && 'principal', place.lider && 'líder'].filter(Boolean).join(' · '),
          }))}
        />
      </Stack>
    </Paper>
  );
}

interface LabelledChipsProps {
  label: string;
  /**
   * The `id` is the React key of the chip, so it must be unique within one list.
   */
  chips: { id: string; text: string }[];
  isOutlined?: boolean;
}

/**
 * Shows a dash in place of the chips if the list is empty, so the label does not stand alone.
 */
function LabelledChips({ label, chips, isOutlined }: LabelledChipsProps) {
  return (
    <div>
      <Typography variant="caption" color="textSecondary">
        {label}
      </Typography>
      <ChipRow>
        {chips.length === 0 && '—'}
        {chips.map(({ id, text }) => (
          <Chip key={id} size="small" variant={isOutlined ? 'outlined' : 'filled'} label={text} />
        ))}
      </ChipRow>
    </div>
  );
}
