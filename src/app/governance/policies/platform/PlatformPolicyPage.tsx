/*
 * Loads the global security policy and, once it is there, shows a notice on when changes take
 * effect above the editor. One source object describes the endpoint, cache key, schema and
 * version, and both the query and the editor receive it. What the page reads and what the editor
 * saves therefore refer to the same policy.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import { Button } from '@mui/material';
import { type PlatformPolicy, platformPolicy } from '../../../../client/records/securityPolicy';
import { cacheKeys } from '../../../core/cacheKeys';
import { useProtectedNavigation } from '../../../core/layout/useProtectedNavigation';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../../core/widgets/PageHeader';
import { PolicyEffectsNotice } from '../shared/PolicyEffectsNotice';
import { usePolicyQuery } from '../shared/usePolicy';
import { PlatformPolicyEditor } from './PlatformPolicyEditor';

/**
 * Defined once outside the component, so its identity stays the same across renders. The editor
 * also derives the preview address from the endpoint by appending /preview-impacto, so changing
 * the endpoint moves that request too.
 */
const POLICY_SOURCE = {
  endpoint: '/plataforma/politicas-seguranca',
  queryKey: cacheKeys.platformPolicy,
  policy: platformPolicy,
  // Tells the shared policy code where this kind of policy keeps its version.
  versionOf: ({ version }: PlatformPolicy) => version,
};

/** Edits the default security rules for all Portals, and the limits within which a Portal may change them. */
export function PlatformPolicyPage() {
  // The editor is created inside the render function below, which receives the loaded policy, so
  // its saved prop is a real policy and needs no check for missing data. The explanatory notes are
  // fixed texts: they do not follow from the loaded values and must be kept in step with the
  // server's rules by hand.
  const query = usePolicyQuery(POLICY_SOURCE);
  const { goTo } = useProtectedNavigation();
  return (
    <>
      <PageHeader
        title="Políticas Globais de Segurança"
        subtitle="Defina os padrões de segurança e os limites que todos os Portais devem respeitar."
        actions={
          <Button variant="outlined" startIcon={<ArrowBackIcon />} onClick={() => goTo('/plataforma')}>
            Plataforma
          </Button>
        }
      />
      <QueryContent query={query} loadingText="Carregando políticas globais da Plataforma...">
        {(policy) => (
          <>
            <PolicyEffectsNotice
              summary={<strong>Quando as alterações passam a valer</strong>}
              moreText="Ver detalhes"
              explanation={
                <>
                  <strong>Padrão dos Portais</strong> é o valor usado quando o Portal não personalizou a
                  regra. <strong>Limite obrigatório</strong> é a fronteira definida pela Plataforma. A{' '}
                  <strong>Configuração do Portal</strong> pode tornar a proteção mais rigorosa, mas nunca
                  ultrapassar essa fronteira.
                </>
              }
              notes={{
                Senhas:
                  'Valem na próxima criação ou redefinição de senha. Senhas atuais continuam válidas até serem alteradas.',
                'Proteção de Login':
                  'Vale para as próximas tentativas de acesso. Um bloqueio que já começou mantém o prazo original.',
                'Duração e inatividade':
                  'Sessões existentes mantêm os prazos recebidos ao entrar. Os novos valores valem para novas sessões.',
                'Limites de sessões':
                  'Não encerram sessões que já estão ativas. Novos acessos são bloqueados quando o limite de segurança é atingido.',
              }}
            />
            <PlatformPolicyEditor source={POLICY_SOURCE} saved={policy} />
          </>
        )}
      </QueryContent>
    </>
  );
}
