/**
 * All routes of the program, with the permissions that open them. Screens are lazily loaded, and take their parameters
 * only from their address.
 */
import type { ComponentType } from 'react';
import { createRoutesFromElements, Navigate, type Params, Route } from 'react-router';
import { isInAndroidApp } from '../boot/selectedServer';
import { FORM_BUILDER_PERMISSIONS, FORM_PERMISSIONS } from '../client/session/permissionLists';
import { LoginPage } from './access/LoginPage';
import { executionStructureQuery } from './core/executions/executionQueries';
import { lazyComponent } from './core/lazyLoading/lazyComponent';
import {
  MenuPageGuard,
  NativeRouteGuard,
  OperatorGuard,
  PermissionGuard,
  RequireSession,
} from './core/routes/guards';
import { MENU_PAGE_NAMES, MENU_PAGES, type MenuPageName } from './core/routes/menuPages';
import { DefaultRouteRedirect, FormBuilderRedirect, NewExecutionRedirect } from './core/routes/redirects';
import { ScreenFailure } from './core/routes/ScreenFailure';

/**
 * Typed as a full record, so a new name in `MenuPageName` doesn't compile until it has a screen
 * here. The second argument of `lazyComponent` repeats the name of the export and must change
 * together with it. The map is built once, when the module loads, and so is the choice between the
 * two target pages.
 */
const MENU_SCREENS: Record<MenuPageName, ComponentType> = {
  routine: lazyComponent(() => import('./routine/MyRoutinePage'), 'MyRoutinePage'),
  dashboard: lazyComponent(() => import('./governance/dashboard/HomeDashboard'), 'HomeDashboard'),
  teams: lazyComponent(() => import('./people/teams/TeamsPage'), 'TeamsPage'),
  // chosen here, so that browsers don't load the phone's page; the entry has read the server settings before
  targets: isInAndroidApp()
    ? lazyComponent(() => import('./targets/PhoneTargetsPage'), 'PhoneTargetsPage')
    : lazyComponent(() => import('./targets/list/TargetsGrid'), 'TargetsGrid'),
  classifications: lazyComponent(
    () => import('./targets/classifications/ClassificationsGrid'),
    'ClassificationsGrid',
  ),
  forms: lazyComponent(() => import('./formBuilder/list/FormsListPage'), 'FormsListPage'),
  executions: lazyComponent(() => import('./planning/list/ExecutionsRoute'), 'ExecutionsRoute'),
  reviews: lazyComponent(() => import('./results/reviews/list/ReviewsGridPage'), 'ReviewsGridPage'),
  users: lazyComponent(() => import('./people/users/UsersPage'), 'UsersPage'),
  bi: lazyComponent(() => import('./governance/figures/views/NativeBiScreen'), 'NativeBiScreen'),
  profiles: lazyComponent(() => import('./people/profiles/ProfilesPage'), 'ProfilesPage'),
  vocabulary: lazyComponent(() => import('./governance/vocabulary/VocabularyPage'), 'VocabularyPage'),
  branding: lazyComponent(() => import('./governance/branding/BrandingPage'), 'BrandingPage'),
  reviewReasons: lazyComponent(() => import('./results/reasons/ReviewReasonsPage'), 'ReviewReasonsPage'),
  portalPolicy: lazyComponent(
    () => import('./governance/policies/portal/PortalPolicyPage'),
    'PortalPolicyPage',
  ),
  portalSessions: lazyComponent(
    () => import('./governance/sessions/PortalSessionsPage'),
    'PortalSessionsPage',
  ),
  audit: lazyComponent(() => import('./governance/audit/AuditPage'), 'AuditPage'),
  platform: lazyComponent(() => import('./people/platform/PlatformPage'), 'PlatformPage'),
  identities: lazyComponent(() => import('./people/identities/GlobalIdentitiesPage'), 'GlobalIdentitiesPage'),
};

/**
 * Surrounds every screen that needs a session, and stays mounted while the user moves between
 * them. Since it lies outside the inner error boundary, a crashing screen doesn't take it down.
 */
const MainLayout = lazyComponent(() => import('./core/layout/MainLayout'), 'MainLayout');
/**
 * Reached at `/definir-senha`, outside `RequireSession`, so it must work for people who aren't
 * signed in.
 */
const PasswordSetupPage = lazyComponent(
  () => import('./access/password/PasswordSetupPage'),
  'PasswordSetupPage',
);
/**
 * Also outside `RequireSession`: the sign-in page sends users here before they have a session.
 */
const PortalSelectionPage = lazyComponent(
  () => import('./access/PortalSelectionPage'),
  'PortalSelectionPage',
);
/**
 * The tab is an optional part of the path, so `/meu-perfil` and `/meu-perfil/sessoes` render the
 * same route. The redirect from `/seguranca/sessoes` relies on that tab name.
 */
const ProfilePage = lazyComponent(() => import('./access/profile/ProfilePage'), 'ProfilePage');

const TargetDetailPage = lazyComponent(() => import('./targets/detail/TargetDetailPage'), 'TargetDetailPage');
/**
 * Opened by the form permissions, not by those of the targets entry, although its module lies
 * among the targets.
 */
const ItemCategoriesPage = lazyComponent(() => import('./targets/ItemCategoriesPage'), 'ItemCategoriesPage');
/**
 * Its path `/formularios/categorias` also fits `/formularios/:id`. React Router ranks fixed
 * segments above parameters, so this page wins whatever the order of the routes.
 */
const FormCategoriesPage = lazyComponent(
  () => import('./formBuilder/categories/FormCategoriesPage'),
  'FormCategoriesPage',
);
/**
 * Needs the builder permissions. The shorter `/formularios/:id` is open to everyone who may see
 * the forms entry and leads to `FormBuilderRedirect`, which has to decide where such a user goes.
 */
const FormBuilderPage = lazyComponent(
  () => import('./formBuilder/builder/FormBuilderPage'),
  'FormBuilderPage',
);
/**
 * Guarded like the list of forms, so users without the builder permissions can see a preview.
 */
const FormPreviewPage = lazyComponent(
  () => import('./formBuilder/preview/FormPreviewPage'),
  'FormPreviewPage',
);
const ProfileUsersPage = lazyComponent(
  () => import('./people/profiles/users/ProfileUsersPage'),
  'ProfileUsersPage',
);
/**
 * Belongs to the routine entry: whoever may open the worker's list may also open the queue.
 */
const SendQueuePage = lazyComponent(() => import('./routine/sendQueue/SendQueuePage'), 'SendQueuePage');
/**
 * Either permission, to answer or to finish, opens this screen, but `OperatorGuard` must let the
 * user pass first. The route's `handle` names the first query of the screen: for
 * `/execucoes/216/executar` it yields `executionStructureQuery('216')`. The router merely carries
 * the handle; other code has to read it from the matched route. The default for `id` is there
 * because the type of route parameters allows undefined.
 */
const ExecutionRunnerRoute = lazyComponent(
  () => import('./runner/route/ExecutionRunnerRoute'),
  'ExecutionRunnerRoute',
);
/**
 * Individual and batch creation have a permission each. `/execucoes/nova` accepts either of them
 * and then redirects, so a user with just one of the two can still use the common address.
 */
const ManualExecutionCreationRoute = lazyComponent(
  () => import('./planning/creation/individual/ManualCreationPage'),
  'ManualExecutionCreationRoute',
);
const BatchExecutionCreationRoute = lazyComponent(
  () => import('./planning/creation/batch/BatchCreationPage'),
  'BatchExecutionCreationRoute',
);
const ReviewDetailPage = lazyComponent(
  () => import('./results/reviews/detail/ReviewDetailPage'),
  'ReviewDetailPage',
);
/**
 * Shown at `/execucoes/:id`. The fixed `nova` outranks the parameter, so the address for a new
 * execution isn't taken for an id.
 */
const ExecutionResultPage = lazyComponent(
  () => import('./results/execution/ExecutionResultPage'),
  'ExecutionResultPage',
);
const OperationalBiScreen = lazyComponent(
  () => import('./governance/figures/operational/OperationalBiScreen'),
  'OperationalBiScreen',
);
/**
 * The policy of the whole platform, guarded by the platform entry; the policy of a single Portal
 * is a menu screen of its own.
 */
const PlatformPolicyPage = lazyComponent(
  () => import('./governance/policies/platform/PlatformPolicyPage'),
  'PlatformPolicyPage',
);

/**
 * Nested routes without a path act as layers, checked from the outside in: session, native guard,
 * main layout, error boundary, then the guard of the page. A page placed outside a layer loses its
 * protection, so new screens belong inside the innermost boundary, below a guard. `/meu-perfil`,
 * the index and the redirects have no guard of their own and need just a session. The last route
 * catches unknown addresses; it stands outside the session layer, so it also applies to people who
 * aren't signed in.
 */
export const appRoutes = createRoutesFromElements(
  <>
    <Route path="/login" element={<LoginPage />} />
    <Route path="/definir-senha" element={<PasswordSetupPage />} />
    <Route path="/selecionar-portal" element={<PortalSelectionPage />} />

    <Route element={<RequireSession />}>
      <Route element={<NativeRouteGuard />}>
        <Route element={<MainLayout />}>
          {/* error boundary: if a screen crashes, the menu and the header stay usable */}
          <Route errorElement={<ScreenFailure />}>
            <Route index element={<DefaultRouteRedirect />} />

            {/* one route for all tabs: with several, a change of tab would discard unsaved input */}
            <Route path="/meu-perfil/:tab?" element={<ProfilePage />} />

            {MENU_PAGE_NAMES.map((place) => {
              // The capital letter matters: JSX would take a lower-case name for an HTML element.
              const Screen = MENU_SCREENS[place];
              // Each menu page gets its own guard layer around a single route. Path and guard both
              // come from the page's name, so a menu entry needs no further route here. The key
              // goes on the outer element, which is the one in the array.
              return (
                <Route key={place} element={<MenuPageGuard page={place} />}>
                  <Route path={MENU_PAGES[place].path} element={<Screen />} />
                </Route>
              );
            })}

            {/* detail pages, with the permissions of the menu entry that they belong to */}
            <Route element={<MenuPageGuard page="routine" />}>
              <Route path="/fila-de-envio" element={<SendQueuePage />} />
            </Route>
            <Route element={<MenuPageGuard page="targets" />}>
              <Route path="/alvos/:id" element={<TargetDetailPage />} />
            </Route>
            <Route element={<MenuPageGuard page="forms" />}>
              <Route path="/formularios/categorias" element={<FormCategoriesPage />} />
              <Route path="/formularios/:id" element={<FormBuilderRedirect />} />
              <Route path="/formularios/:formularioId/preview" element={<FormPreviewPage />} />
            </Route>
            <Route element={<MenuPageGuard page="executions" />}>
              <Route path="/execucoes/:id" element={<ExecutionResultPage />} />
            </Route>
            <Route element={<MenuPageGuard page="reviews" />}>
              <Route path="/execucoes/revisoes/:id" element={<ReviewDetailPage />} />
            </Route>
            <Route element={<MenuPageGuard page="bi" />}>
              <Route path="/bi/operacional" element={<OperationalBiScreen />} />
            </Route>
            <Route element={<MenuPageGuard page="profiles" />}>
              <Route path="/perfis/:perfilId/usuarios" element={<ProfileUsersPage />} />
            </Route>
            <Route element={<MenuPageGuard page="platform" />}>
              <Route path="/plataforma/politicas-seguranca" element={<PlatformPolicyPage />} />
            </Route>

            {/* pages that need other permissions than any menu entry */}
            <Route element={<PermissionGuard anyOf={FORM_PERMISSIONS} />}>
              <Route path="/categorias" element={<ItemCategoriesPage />} />
            </Route>
            <Route element={<PermissionGuard anyOf={FORM_BUILDER_PERMISSIONS} />}>
              <Route path="/formularios/:formularioId/builder" element={<FormBuilderPage />} />
            </Route>
            <Route element={<OperatorGuard />}>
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

            {/* redirects from the addresses of earlier versions */}
            <Route path="/locais" element={<Navigate to="/alvos" replace />} />
            <Route path="/tipos-local" element={<Navigate to="/classificacoes" replace />} />
            <Route path="/seguranca/sessoes" element={<Navigate to="/meu-perfil/sessoes" replace />} />
            <Route path="/seguranca/politicas" element={<Navigate to="/configuracoes/seguranca" replace />} />
          </Route>
        </Route>
      </Route>
    </Route>

    <Route path="*" element={<DefaultRouteRedirect />} />
  </>,
);
