/*
 * Generates one test per entry of the table below and checks that a user is offered exactly the
 * buttons of the permissions held. A test opens the page with the entry's first permission, then
 * adds the entry's permissions one at a time, in the backend's data as well as in the session that
 * the browser stores. After such a change it collects the button names from the page and compares
 * them as a set with the table, so an extra button fails the test just as a missing one does.
 */
import type { Page } from '@playwright/test';
import { expect, setSoniasPermissions, signIn, test } from './harness';

/**
 * For each page, the buttons that each permission allows. The first permission opens the page, so every user there has
 * it. After `>` follows a button that leads from the page to a dialog or another page, whose buttons are meant.
 */
const PERMITTED_BUTTONS: Record<string, Record<string, string[]>> = {
  '/execucoes?status=PENDENTE': {
    EXECUCOES_VISUALIZAR: [],
    EXECUCOES_CRIAR_INDIVIDUAL: ['Novo Registro'],
    EXECUCOES_CRIAR_LOTE: ['Criar em lote'],
    EXECUCOES_CANCELAR: ['Cancelar em lote'],
    EXECUCOES_ALTERAR: ['Editar registro'],
    EXECUCOES_INICIAR: ['Iniciar'],
    EXECUCOES_IMPORTAR: ['Importar dados'],
    EXECUCOES_EXPORTAR: ['Exportar dados'],
  },
  '/execucoes?status=EM_ANDAMENTO': {
    EXECUCOES_VISUALIZAR: [],
    EXECUCOES_ALTERAR: ['Editar registro'],
    EXECUCOES_RESPONDER: ['Continuar'],
    EXECUCOES_FINALIZAR: ['Finalizar'],
  },
  '/execucoes?status=PENDENTE > Editar registro': {
    EXECUCOES_ALTERAR: ['Cancelar', 'Salvar'],
  },
  '/execucoes/nova/individual': {
    EXECUCOES_CRIAR_INDIVIDUAL: ['Selecionar Loja', 'Remover', 'Cancelar', 'Confirmar criação'],
    LOCAIS_CRIAR: ['Nova Loja'],
  },
  '/execucoes/nova/lote': {
    EXECUCOES_CRIAR_LOTE: ['Selecionar Lojas', 'Cancelar', 'Confirmar criação'],
  },
  '/minha-rotina': {
    ATIVIDADES_VISUALIZAR: [],
    EXECUCOES_CRIAR_INDIVIDUAL: ['Novo chamado'],
  },
  '/formularios': {
    FORMULARIOS_VISUALIZAR: ['Gerenciar categorias'],
    FORMULARIOS_CRIAR: ['Novo modelo', 'Duplicar'],
    FORMULARIOS_EDITAR: ['Editar', 'Desativar'],
    FORMULARIOS_EXCLUIR: ['Excluir'],
    FORMULARIOS_IMPORTAR_EXPORTAR: ['Importar checklist', 'Exportar'],
  },
  '/formularios/categorias': {
    FORMULARIOS_VISUALIZAR: [],
    FORMULARIOS_CRIAR: ['Nova categoria'],
    FORMULARIOS_EDITAR: ['Editar categoria'],
    FORMULARIOS_EXCLUIR: ['Excluir categoria'],
  },
  '/alvos': {
    LOCAIS_VISUALIZAR: [],
    LOCAIS_CRIAR: ['Criar Loja'],
    LOCAIS_EDITAR: ['Editar loja'],
    LOCAIS_EXCLUIR: ['Inativar loja'],
    LOCAIS_IMPORTAR: ['Importar'],
    LOCAIS_EXPORTAR: ['Exportar'],
  },
  '/classificacoes': {
    TIPOS_LOCAIS_VISUALIZAR: ['Exportar dados'],
    TIPOS_LOCAIS_CRIAR: ['Criar Formato'],
    TIPOS_LOCAIS_EDITAR: ['Editar formato'],
    TIPOS_LOCAIS_EXCLUIR: ['Inativar formato'],
  },
  '/usuarios': {
    USUARIOS_VISUALIZAR: ['Exportar dados'],
    USUARIOS_CRIAR: ['Adicionar usuário ao portal', 'Importar usuários por planilha'],
    USUARIOS_EDITAR: ['Editar usuário', 'Redefinir senha'],
    USUARIOS_INATIVAR: ['Inativar usuário neste portal'],
  },
  '/usuarios > Editar usuário': {
    USUARIOS_EDITAR: ['Redefinir senha', 'Cancelar', 'Salvar'],
  },
  '/equipes': {
    EQUIPES_VISUALIZAR: [],
    EQUIPES_CRIAR: ['Novo nó', 'Adicionar subnó'],
    EQUIPES_EDITAR: ['Editar nó'],
    EQUIPES_EXCLUIR: ['Excluir nó'],
  },
  '/equipes > usuário(s)': {
    EQUIPES_VISUALIZAR: [],
    EQUIPES_VINCULAR_USUARIOS: ['Vincular usuário', 'Mover'],
    EQUIPES_DESVINCULAR_USUARIOS: ['Desvincular'],
  },
  '/perfis': {
    PERFIS_VISUALIZAR: ['Gerenciar usuários vinculados'],
    PERFIS_CRIAR: ['Novo perfil'],
    PERFIS_EDITAR: ['Editar perfil de acesso', 'Gerenciar permissões'],
  },
  '/perfis > Gerenciar usuários vinculados': {
    PERFIS_EDITAR: [],
    PERFIS_ATRIBUIR: ['Vincular usuários', 'Desvincular este usuário'],
  },
};

/** Buttons that change no stored data. Every user has them. */
const VIEW_BUTTON =
  /^(Abrir|Atualizar|Colunas|Escolher data|Expandir|Fechar|Filtros|Ir para|Limpar|Seleção de colunas|Visualizar|Voltar|\d)|\+\d/;

/** Returns the names of the buttons on the page or in its dialog, and of the entries in their menus. */
async function readOfferedButtons(page: Page): Promise<Set<string>> {
  // Role locators skip what is hidden from the accessibility tree, so the page behind a dialog
  // drops out if the dialog hides it that way.
  const content = page.getByRole('main').or(page.getByRole('dialog'));
  const buttons = content
    .getByRole('button')
    .or(content.getByRole('link'))
    // without column headings, the sort menu, and all rows but the first
    .and(page.locator(':not(th *, tr ~ tr *, [aria-label^=Ordenar])'));
  // Buttons that open a menu are left out here, since their entries count and not their own names.
  // Icon buttons have no text and give their label. A button with neither yields an empty name,
  // which passes the filter below and fails the comparison.
  const names = await buttons
    .and(page.locator(':not([aria-haspopup=menu])'))
    .evaluateAll((all) => all.map((button) => button.textContent || button.ariaLabel || ''));
  // Menus are read one after another, and Escape closes one before the next is clicked. The short
  // timeout lets a click on a button that has gone fail early, so that the caller can retry.
  for (const menu of await buttons.and(page.locator('[aria-haspopup=menu]')).all()) {
    await menu.click({ timeout: 5000 });
    names.push(...(await page.getByRole('menuitem').allInnerTexts()));
    await page.keyboard.press('Escape');
  }
  return new Set(names.filter((name) => !VIEW_BUTTON.test(name)));
}

/** Changes the stored session as another tab would, which takes less time than loading the page again. */
async function changePermissionsInSession(page: Page, permissions: string[]) {
  // The function runs in the browser and can't see variables of the test, so the permissions are
  // handed over as an argument.
  await page.evaluate((permissoes) => {
    const [key = ''] = Object.keys(localStorage).filter((name) => name.startsWith('tovalin-session'));
    const stored = JSON.parse(localStorage.getItem(key) ?? '');
    stored.session.user.permissoes = permissoes;
    localStorage.setItem(key, JSON.stringify(stored));
    // Browsers send this event to other tabs but not to the one that wrote the value, so it is
    // dispatched by hand.
    window.dispatchEvent(new StorageEvent('storage'));
  }, permissions);
}

for (const [place, permitted] of Object.entries(PERMITTED_BUTTONS)) {
  test(`users see exactly the buttons that their permissions allow: ${place}`, async ({ page, backend }) => {
    // '/equipes > usuário(s)' gives the path '/equipes' and the button 'usuário(s)'. Without a
    // `>`, the button is undefined and the page itself is examined.
    const [path = '', button] = place.split(' > ');
    // Depends on the order in which the table lists the permissions: the first key is the one that
    // opens the page.
    const [opening = '', ...others] = Object.keys(permitted);
    // Sônia has no executions of her own
    const seesAllExecutions = 'EXECUCOES_ESCOPO_TODAS';
    setSoniasPermissions(backend, seesAllExecutions, opening);
    await signIn(page, backend, 'sonia@sabia.example');
    await page.goto(path, { waitUntil: 'networkidle' });
    if (button) await page.getByRole('button', { name: button }).first().click();
    for (const permission of [opening, ...others]) {
      // Permissions don't add up over the rounds. On '/formularios', the round for
      // FORMULARIOS_EXCLUIR expects 'Gerenciar categorias' from the opening permission and
      // 'Excluir', but nothing from FORMULARIOS_CRIAR. The first round holds the opening
      // permission twice, which changes nothing in a set.
      const held = [seesAllExecutions, opening, permission];
      setSoniasPermissions(backend, ...held);
      await changePermissionsInSession(page, held);
      // The page needs time to render the new permissions, so reading and comparing are repeated
      // together until they agree.
      await expect(async () => {
        const expected = new Set(held.flatMap((code) => permitted[code] ?? []));
        expect(await readOfferedButtons(page), `with the permission ${permission}`).toEqual(expected);
      }).toPass({ timeout: 30_000 });
    }
  });
}
