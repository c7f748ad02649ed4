/*
 * Loads a form's saved automation and the options that its actions can use, then hands both to
 * AutomationEditor. The two QueryContent wrappers are nested, so the editor is rendered only
 * within the content of both and never has to deal with absent data.
 */
import { Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import type { PanelTools } from '../panels/panelTools';
import { AutomationEditor } from './AutomationEditor';
import { automationOptionsQuery, formAutomationQuery } from './automationQueries';

/** Settings for what happens automatically after an execution of the form is finished. */
export function CompletionAutomationLoader(tools: PanelTools) {
  // Both queries are started by the same render, so the options don't wait for the automation.
  const automation = useQuery(formAutomationQuery(tools.data.form.id));
  const options = useQuery(automationOptionsQuery);
  return (
    <>
      <Typography component="h3" variant="overline" sx={{ lineHeight: 1.5, mb: 2 }}>
        Automação após finalização
      </Typography>
      <QueryContent query={automation} loadingText="Carregando automação...">
        {(saved) => (
          <QueryContent query={options} loadingText="Carregando opções...">
            {(offered) => <AutomationEditor {...tools} saved={saved} options={offered} />}
          </QueryContent>
        )}
      </QueryContent>
    </>
  );
}
