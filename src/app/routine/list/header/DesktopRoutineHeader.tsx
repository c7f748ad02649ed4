/*
 * Lays out the wide-screen header: title, scope selector and action buttons above a bar with the
 * tabs and their tools. It keeps no state: a new scope or tab goes to `urlState.change`, and the
 * selection shown comes back through `pageState`. The buttons arrive ready-made from
 * RoutineHeader, which decides which of them apply.
 */
import { Stack, Tab, Tabs } from '@mui/material';
import type { ReactNode } from 'react';
import type { RoutineTab } from '../../../../form/executionLists/routineParameters';
import { PageHeader } from '../../../core/widgets/PageHeader';
import type { PageState } from '../PageState';
import { getScopeLabels, SelectField } from './SelectField';

interface DesktopRoutineHeaderProps {
  pageState: PageState;
  /** Buttons beside the title. */
  actions: ReactNode;
  /** Buttons beside the tabs. */
  tools: ReactNode;
}

export function DesktopRoutineHeader({ pageState, actions, tools }: DesktopRoutineHeaderProps) {
  const { account, urlState, lists, words } = pageState;
  // Each permission adds its own tab. With neither, the whole bar is left out, including `tools`,
  // while the title, scope selector and `actions` remain.
  const { maySeeExecutions, maySeeReviews } = account;
  return (
    <>
      <PageHeader
        title={words.Routine}
        subtitle="Acompanhe suas atividades"
        actions={
          <>
            <SelectField
              label="Visualizar atividades"
              labels={getScopeLabels(lists.allowedScopes)}
              value={lists.scope}
              onChange={(escopo) => urlState.change({ escopo })}
              testId="routine-header-scope"
              sx={{ minWidth: 200 }}
            />
            {actions}
          </>
        }
      />
      {(maySeeExecutions || maySeeReviews) && (
        <Stack direction="row" spacing={1} sx={TAB_BAR}>
          <Tabs
            aria-label={`Abas de ${words.Routine}`}
            value={urlState.tab}
            onChange={(_event, tab: RoutineTab) => urlState.change({ tab })}
            sx={{ flex: 1 }}
          >
            {maySeeExecutions && <Tab value="execucoes" label={words.Executions} />}
            {maySeeReviews && <Tab value="revisoes" label={words.Reviews} />}
          </Tabs>
          {tools}
        </Stack>
      )}
    </>
  );
}

/**
 * Declared below the component, which works because it is read during rendering, after the module
 * has loaded.
 */
const TAB_BAR = { alignItems: 'center', borderBottom: 1, borderColor: 'divider', mb: 2 };
