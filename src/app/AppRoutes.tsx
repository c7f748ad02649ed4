/**
 * Every address of the program, and who may open it. A screen is loaded when it is first opened; it gets
 * nothing but its address.
 */
import { createRoutesFromElements, Navigate, type Params, Route } from 'react-router';
import {
  EXECUTION_PERMISSIONS,
  FORM_BUILDER_PERMISSIONS,
  FORM_PERMISSIONS,
  FORM_SCREEN_PERMISSIONS,
  PROFILE_PERMISSIONS,
  TARGET_PERMISSIONS,
  TARGET_TYPE_PERMISSIONS,
  TEAM_PERMISSIONS,
  USER_PERMISSIONS,
} from '../client/session/permissionLists';
import { LoginPage } from './access/LoginPage';
import { executionStructureQuery } from './core/executions/executionQueries';
import { lazyComponent } from './core/lazyComponent';
import {
  AuditAccessGuard,
  ExactPermissionGuard,
  NativeRouteGuard,
  OperatorGuard,
  OwnerGuard,
  PermissionGuard,
  PlatformStaffGuard,
  RequireSession,
  ReviewAccessGuard,
} from './core/routes/guards';
import { DefaultRouteRedirect, FormBuilderRedirect, NewExecutionRedirect } from './core/routes/redirects';
import { ScreenFailure } from './core/routes/ScreenFailure';

const MainLayout = lazyComponent(() => import('./core/layout/MainLayout'), 'MainLayout');
const PasswordSetupPage = lazyComponent(
  () => import('./access/password/PasswordSetupPage'),
  'PasswordSetupPage',
);
const PortalSelectionPage = lazyComponent(
  () => import('./access/PortalSelectionPage'),
  'PortalSelectionPage',
);

const ProfilePage = lazyComponent(() => import('./access/profile/ProfilePage'), 'ProfilePage');
const ClassificationsGrid = lazyComponent(
  () => import('./targets/classifications/ClassificationsGrid'),
  'ClassificationsGrid',
);
const TargetsRoute = lazyComponent(() => import('./targets/TargetsRoute'), 'TargetsRoute');
const TargetDetailPage = lazyComponent(() => import('./targets/detail/TargetDetailPage'), 'TargetDetailPage');
const ItemCategoriesPage = lazyComponent(() => import('./targets/ItemCategoriesPage'), 'ItemCategoriesPage');
const FormsListPage = lazyComponent(() => import('./formBuilder/list/FormsListPage'), 'FormsListPage');
const FormCategoriesPage = lazyComponent(
  () => import('./formBuilder/categories/FormCategoriesPage'),
  'FormCategoriesPage',
);
const FormBuilderPage = lazyComponent(
  () => import('./formBuilder/builder/FormBuilderPage'),
  'FormBuilderPage',
);
const FormPreviewPage = lazyComponent(
  () => import('./formBuilder/preview/FormPreviewPage'),
  'FormPreviewPage',
);
const UsersPage = lazyComponent(() => import('./people/users/UsersPage'), 'UsersPage');
const ProfilesPage = lazyComponent(() => import('./people/profiles/ProfilesPage'), 'ProfilesPage');
const ProfileUsersPage = lazyComponent(
  () => import('./people/profiles/users/ProfileUsersPage'),
  'ProfileUsersPage',
);
const GlobalIdentitiesPage = lazyComponent(
  () => import('./people/identities/GlobalIdentitiesPage'),
  'GlobalIdentitiesPage',
);
const TeamsPage = lazyComponent(() => import('./people/teams/TeamsPage'), 'TeamsPage');
const PlatformPage = lazyComponent(() => import('./people/platform/PlatformPage'), 'PlatformPage');
const MyRoutinePage = lazyComponent(() => import('./routine/MyRoutinePage'), 'MyRoutinePage');
const SendQueuePage = lazyComponent(() => import('./routine/sendQueue/SendQueuePage'), 'SendQueuePage');
const ExecutionRunnerRoute = lazyComponent(
  () => import('./runner/route/ExecutionRunnerRoute'),
  'ExecutionRunnerRoute',
);
const ExecutionsRoute = lazyComponent(() => import('./planning/list/ExecutionsRoute'), 'ExecutionsRoute');
const ManualExecutionCreationRoute = lazyComponent(
  () => import('./planning/creation/individual/ManualCreationPage'),
  'ManualExecutionCreationRoute',
);
const BatchExecutionCreationRoute = lazyComponent(
  () => import('./planning/creation/batch/BatchCreationPage'),
  'BatchExecutionCreationRoute',
);
const ReviewsGridPage = lazyComponent(
  () => import('./results/reviews/list/ReviewsGridPage'),
  'ReviewsGridPage',
);
const ReviewDetailPage = lazyComponent(
  () => import('./results/reviews/detail/ReviewDetailPage'),
  'ReviewDetailPage',
);
const ExecutionResultPage = lazyComponent(
  () => import('./results/execution/ExecutionResultPage'),
  'ExecutionResultPage',
);
const ReviewReasonsPage = lazyComponent(
  () => import('./results/reasons/ReviewReasonsPage'),
  'ReviewReasonsPage',
);
const HomeDashboard = lazyComponent(() => import('./governance/dashboard/HomeDashboard'), 'HomeDashboard');
const NativeBiScreen = lazyComponent(
  () => import('./governance/figures/views/NativeBiScreen'),
  'NativeBiScreen',
);
const OperationalBiScreen = lazyComponent(
  () => import('./governance/figures/operational/OperationalBiScreen'),
  'OperationalBiScreen',
);
const PortalPolicyPage = lazyComponent(
  () => import('./governance/policies/portal/PortalPolicyPage'),
  'PortalPolicyPage',
);
const PlatformPolicyPage = lazyComponent(
  () => import('./governance/policies/platform/PlatformPolicyPage'),
  'PlatformPolicyPage',
);

const VocabularyPage = lazyComponent(
  () => import('./governance/vocabulary/VocabularyPage'),
  'VocabularyPage',
);
const BrandingPage = lazyComponent(() => import('./governance/branding/BrandingPage'), 'BrandingPage');
const AuditPage = lazyComponent(() => import('./governance/audit/AuditPage'), 'AuditPage');
const PortalSessionsPage = lazyComponent(
  () => import('./governance/sessions/PortalSessionsPage'),
  'PortalSessionsPage',
);

export const appRoutes = createRoutesFromElements(
  <>
    <Route path="/login" element={<LoginPage />} />
    <Route path="/definir-senha" element={<PasswordSetupPage />} />
    <Route path="/selecionar-portal" element={<PortalSelectionPage />} />

    <Route element={<RequireSession />}>
      <Route element={<NativeRouteGuard />}>
        <Route element={<MainLayout />}>
          {/* a screen that breaks leaves the frame around it standing */}
          <Route errorElement={<ScreenFailure />}>
            <Route index element={<DefaultRouteRedirect />} />

            {/* one route for all its addresses, or a step between them would lose what somebody is writing */}
            <Route path="/meu-perfil/:tab?" element={<ProfilePage />} />
            <Route path="/seguranca/sessoes" element={<Navigate to="/meu-perfil/sessoes" replace />} />
            <Route path="/seguranca/politicas" element={<Navigate to="/configuracoes/seguranca" replace />} />

            <Route element={<PermissionGuard anyOf={['DASHBOARD_VISUALIZAR']} />}>
              <Route path="/dashboard" element={<HomeDashboard />} />
            </Route>
            <Route element={<PermissionGuard anyOf={['BI_VISUALIZAR']} />}>
              <Route path="/bi" element={<NativeBiScreen />} />
              <Route path="/bi/operacional" element={<OperationalBiScreen />} />
            </Route>

            <Route element={<PermissionGuard anyOf={USER_PERMISSIONS} />}>
              <Route path="/usuarios" element={<UsersPage />} />
            </Route>
            <Route element={<PermissionGuard anyOf={TEAM_PERMISSIONS} />}>
              <Route path="/equipes" element={<TeamsPage />} />
            </Route>
            <Route element={<PermissionGuard anyOf={PROFILE_PERMISSIONS} />}>
              <Route path="/perfis" element={<ProfilesPage />} />
              <Route path="/perfis/:perfilId/usuarios" element={<ProfileUsersPage />} />
            </Route>

            <Route element={<PermissionGuard anyOf={TARGET_PERMISSIONS} />}>
              <Route path="/alvos" element={<TargetsRoute />} />
              <Route path="/alvos/:id" element={<TargetDetailPage />} />
              <Route path="/locais" element={<Navigate to="/alvos" replace />} />
            </Route>
            <Route element={<PermissionGuard anyOf={TARGET_TYPE_PERMISSIONS} />}>
              <Route path="/classificacoes" element={<ClassificationsGrid />} />
              <Route path="/tipos-local" element={<Navigate to="/classificacoes" replace />} />
            </Route>

            <Route element={<PermissionGuard anyOf={FORM_PERMISSIONS} />}>
              <Route path="/categorias" element={<ItemCategoriesPage />} />
            </Route>
            <Route element={<PermissionGuard anyOf={FORM_SCREEN_PERMISSIONS} />}>
              <Route path="/formularios" element={<FormsListPage />} />
              <Route path="/formularios/categorias" element={<FormCategoriesPage />} />
              <Route path="/formularios/:id" element={<FormBuilderRedirect />} />
              <Route path="/formularios/:formularioId/preview" element={<FormPreviewPage />} />
            </Route>
            <Route element={<PermissionGuard anyOf={FORM_BUILDER_PERMISSIONS} />}>
              <Route path="/formularios/:formularioId/builder" element={<FormBuilderPage />} />
            </Route>

            <Route element={<PermissionGuard anyOf={EXECUTION_PERMISSIONS} />}>
              <Route path="/execucoes" element={<ExecutionsRoute />} />
              <Route path="/execucoes/:id" element={<ExecutionResultPage />} />
            </Route>
            <Route element={<ReviewAccessGuard />}>
              <Route path="/execucoes/revisoes" element={<ReviewsGridPage />} />
              <Route path="/execucoes/revisoes/:id" element={<ReviewDetailPage />} />
            </Route>
            <Route element={<OperatorGuard />}>
              <Route element={<PermissionGuard anyOf={['ATIVIDADES_VISUALIZAR']} />}>
                <Route path="/minha-rotina" element={<MyRoutinePage />} />
                <Route path="/fila-de-envio" element={<SendQueuePage />} />
              </Route>
              <Route
                element={<PermissionGuard anyOf={['EXECUCOES_CRIAR_INDIVIDUAL', 'EXECUCOES_CRIAR_LOTE']} />}
              >
                <Route path="/execucoes/nova" element={<NewExecutionRedirect />} />
              </Route>
              <Route element={<PermissionGuard anyOf={['EXECUCOES_CRIAR_INDIVIDUAL']} />}>
                <Route path="/execucoes/nova/individual" element={<ManualExecutionCreationRoute />} />
              </Route>
              <Route element={<PermissionGuard anyOf={['EXECUCOES_CRIAR_LOTE']} />}>
                <Route path="/execucoes/nova/lote" element={<BatchExecutionCreationRoute />} />
              </Route>
              <Route element={<PermissionGuard anyOf={['EXECUCOES_RESPONDER', 'EXECUCOES_FINALIZAR']} />}>
                <Route
                  path="/execucoes/:id/executar"
                  element={<ExecutionRunnerRoute />}
                  handle={{ firstQuery: ({ id = '' }: Params) => executionStructureQuery(id) }}
                />
              </Route>
            </Route>

            <Route element={<PermissionGuard anyOf={['NOMENCLATURAS_GERENCIAR']} />}>
              <Route path="/configuracoes/nomenclaturas" element={<VocabularyPage />} />
            </Route>
            <Route element={<PermissionGuard anyOf={['REVISOES_MOTIVOS_GERENCIAR']} />}>
              <Route path="/configuracoes/motivos-revisao" element={<ReviewReasonsPage />} />
            </Route>
            <Route element={<ExactPermissionGuard code="PORTAL_IDENTIDADE_VISUAL_GERENCIAR" />}>
              <Route path="/configuracoes/identidade-visual" element={<BrandingPage />} />
            </Route>
            <Route element={<ExactPermissionGuard code="POLITICAS_SEGURANCA_GERENCIAR" />}>
              <Route path="/configuracoes/seguranca" element={<PortalPolicyPage />} />
            </Route>
            <Route element={<ExactPermissionGuard code="SESSOES_GERENCIAR" />}>
              <Route path="/seguranca/sessoes-portal" element={<PortalSessionsPage />} />
            </Route>

            <Route element={<AuditAccessGuard />}>
              <Route path="/auditoria" element={<AuditPage />} />
            </Route>
            <Route element={<OwnerGuard />}>
              <Route path="/plataforma" element={<PlatformPage />} />
              <Route path="/plataforma/politicas-seguranca" element={<PlatformPolicyPage />} />
            </Route>
            <Route element={<PlatformStaffGuard />}>
              <Route path="/plataforma/identidades-globais" element={<GlobalIdentitiesPage />} />
            </Route>
          </Route>
        </Route>
      </Route>
    </Route>

    <Route path="*" element={<DefaultRouteRedirect />} />
  </>,
);
