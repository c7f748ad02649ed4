/*
 * Loads the Portal's security policy and, once it is there, shows a notice on when changes take
 * effect above the editor. One source object describes where the policy lives, and it drives both
 * the query here and the saving in the editor. The loaded state is handed down as a prop, so the
 * editor never has to deal with a policy that is still loading.
 */
import { type PortalPolicyState, portalPolicyState } from '../../../../client/records/securityPolicy';
import { cacheKeys } from '../../../core/cacheKeys';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../../core/widgets/PageHeader';
import { PolicyEffectsNotice } from '../shared/PolicyEffectsNotice';
import { usePolicyQuery } from '../shared/usePolicy';
import { PortalPolicyEditor } from './PortalPolicyEditor';

/**
 * Kept outside the component so that it is the same object on every render. Loading and saving
 * share its endpoint and cache key; giving the editor a different source would separate what is
 * saved from what this page reads.
 */
const POLICY_SOURCE = {
  endpoint: '/politicas-seguranca',
  queryKey: cacheKeys.portalPolicy,
  policy: portalPolicyState,
  // Points at the version inside the portal part of the state, the same one that the editor sends
  // along with the overrides.
  versionOf: ({ portal }: PortalPolicyState) => portal.version,
};

/** Edits a Portal's rules for passwords, sign-ins and sessions, within the platform's limits. */
export function PortalPolicyPage() {
  const query = usePolicyQuery(POLICY_SOURCE);
  return (
    <>
      <PageHeader
        title="Políticas de segurança"
        subtitle="Configure as diretrizes de segurança aplicadas a este Portal dentro dos limites da Plataforma"
      />
      <QueryContent
        query={query}
        loadingText="Carregando políticas de segurança..."
        failureText="Não foi possível carregar as políticas de segurança:"
      >
        {(state) => (
          <>
            <PolicyEffectsNotice
              summary={
                <>
                  <strong>Efeito das alterações:</strong> As políticas afetam novas autenticações e operações,
                  sem derrubar acessos em andamento.
                </>
              }
              moreText="Entenda os efeitos"
              explanation="Novas senhas seguem as regras imediatamente. Tentativas e bloqueios de login afetam os próximos acessos. A duração das sessões é definida no momento da autenticação e os limites concorrentes são checados ao abrir novas sessões."
              notes={{
                'Senhas e Credenciais':
                  'Aplicadas na criação de contas, redefinições ou alterações voluntárias de senha pelos usuários.',
                'Proteção contra Força Bruta':
                  'Limites de tentativas e tempos de bloqueio são contabilizados nas próximas tentativas de login.',
                'Validade e Inatividade':
                  'O tempo de vida e inatividade da sessão é definido no instante do login de cada conexão.',
                'Sessões Simultâneas':
                  'Avaliados ao autenticar em novos dispositivos; sessões ativas existentes não são interrompidas.',
              }}
            />
            <PortalPolicyEditor source={POLICY_SOURCE} state={state} />
          </>
        )}
      </QueryContent>
    </>
  );
}
