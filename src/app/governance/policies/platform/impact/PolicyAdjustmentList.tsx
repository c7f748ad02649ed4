/*
 * Shows, per Portal, which customized settings a stricter platform policy would replace, with the
 * current value, the new value and the reason. Wide screens get one table for all Portals, narrow
 * screens one card per Portal. Both layouts take their label and values from
 * renderPolicyAdjustment and the Portal's heading from PortalName, so wording and colours stay the
 * same in either.
 */
import {
  Paper,
  Stack,
  Table,
  TableBody,
  TableCell,
  TableContainer,
  TableHead,
  TableRow,
  Typography,
} from '@mui/material';
import { useId } from 'react';
import type { PolicyAdjustment, PortalAdjustments } from '../../../../../client/records/securityPolicy';
import { CardField } from '../../../../core/grid/cards/CardField';
import { useIsNarrowScreen } from '../../../../core/layout/useIsNarrowScreen';
import { findPolicyRuleTexts, policyValueText } from '../../shared/policyRules';

interface PolicyAdjustmentListProps {
  title: string;
  portals: PortalAdjustments[];
}

/**
 * The order has to match the cells of a row in PortalAdjustmentTable: Portal, label, present
 * value, next value, message. The texts also serve as React keys, so they must differ from each
 * other.
 */
const COLUMNS = [
  'Portal',
  'Campo',
  'Configuração personalizada atual',
  'Novo valor permitido',
  'Regra',
] as const;

/** Lists the Portals' settings that a change of the platform's policy will replace, and why. */
export function PolicyAdjustmentList({ title, portals }: PolicyAdjustmentListProps) {
  // Names the section and, on wide screens, the table too, so both are announced with the same
  // title.
  const titleId = useId();
  const isNarrow = useIsNarrowScreen();
  return (
    <section aria-labelledby={titleId}>
      <Typography id={titleId} component="h3" variant="subtitle1" sx={{ fontWeight: 600, mb: 1 }}>
        {title}
      </Typography>
      {isNarrow ? (
        <PortalAdjustmentCards portals={portals} />
      ) : (
        <PortalAdjustmentTable portals={portals} titleId={titleId} />
      )}
    </section>
  );
}

/** Renders a setting's name, its current and its new value, for the table and the cards. */
function renderPolicyAdjustment({ field, current_override, proposed_remediation }: PolicyAdjustment) {
  // A field without texts in the policy rules is shown under its raw name, so the adjustment still
  // appears in the list.
  return {
    label: findPolicyRuleTexts(field)?.label ?? field,
    present: (
      <Typography component="span" variant="body2" color="error" sx={{ fontWeight: 600 }}>
        {policyValueText(field, current_override)}
      </Typography>
    ),
    next: (
      <Typography component="span" variant="body2" sx={{ color: 'success.main', fontWeight: 600 }}>
        {policyValueText(field, proposed_remediation)}
      </Typography>
    ),
  };
}

/**
 * The container is limited to 340 pixels and scrolls beyond that, while stickyHeader keeps the
 * column names in view.
 */
function PortalAdjustmentTable({ portals, titleId }: { portals: PortalAdjustments[]; titleId: string }) {
  return (
    <TableContainer component={Paper} variant="outlined" sx={{ maxHeight: 340 }}>
      <Table size="small" stickyHeader aria-labelledby={titleId}>
        <TableHead>
          <TableRow>
            {COLUMNS.map((column) => (
              <TableCell key={column}>{column}</TableCell>
            ))}
          </TableRow>
        </TableHead>
        <TableBody>
          {portals.flatMap((portal) =>
            portal.conflicts.map((adjustment, index) => {
              // One row per adjustment, with the Portal's cell in the first row only. With 3
              // conflicts, that cell spans 3 rows and rows two and three render just the other
              // four cells; rendering it again would push them out of their columns. The row key
              // joins Portal and field, so a field may occur only once per Portal. A Portal
              // without conflicts adds no row.
              const { label, present, next } = renderPolicyAdjustment(adjustment);
              return (
                <TableRow key={`${portal.empresa_id} ${adjustment.field}`}>
                  {index === 0 && (
                    <TableCell
                      component="th"
                      scope="rowgroup"
                      rowSpan={portal.conflicts.length}
                      sx={{ verticalAlign: 'top' }}
                    >
                      <PortalName portal={portal} />
                    </TableCell>
                  )}
                  <TableCell>{label}</TableCell>
                  <TableCell>{present}</TableCell>
                  <TableCell>{next}</TableCell>
                  <TableCell>{adjustment.message}</TableCell>
                </TableRow>
              );
            }),
          )}
        </TableBody>
      </Table>
    </TableContainer>
  );
}

/**
 * Unlike the table, this shows a Portal's name even if its list of conflicts is empty.
 */
function PortalAdjustmentCards({ portals }: { portals: PortalAdjustments[] }) {
  return (
    <Stack spacing={1.5}>
      {portals.map((portal) => (
        <Paper key={portal.empresa_id} variant="outlined" sx={{ p: 1.5 }}>
          <PortalName portal={portal} />
          {portal.conflicts.map((adjustment) => {
            // The field alone is enough as a key here, because the adjustments of each Portal have
            // their own parent.
            const { label, present, next } = renderPolicyAdjustment(adjustment);
            return (
              <Stack
                key={adjustment.field}
                spacing={0.5}
                sx={{ borderTop: 1, borderColor: 'divider', mt: 1, pt: 1 }}
              >
                <Typography variant="body2">{label}</Typography>
                <CardField label="Atual">{present}</CardField>
                <CardField label="Novo valor">{next}</CardField>
                <Typography variant="caption">{adjustment.message}</Typography>
              </Stack>
            );
          })}
        </Paper>
      ))}
    </Stack>
  );
}

function PortalName({ portal }: { portal: PortalAdjustments }) {
  return (
    <>
      <Typography variant="body2" sx={{ fontWeight: 700 }}>
        {portal.empresa_nome}
      </Typography>
      <Typography variant="caption" color="textSecondary">
        v{portal.portal_version}
      </Typography>
    </>
  );
}
