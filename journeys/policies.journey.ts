/*
 * Checks that saving security policies respects changes made by others in the meantime, first for
 * the platform's limits and then for one Portal's own rules. The other person's save is played by
 * writing to the backend's data directly and raising the version by one, so the page holds an
 * outdated version when it saves next. The platform owner's edit survives the reload that follows,
 * while the Portal administrator's edits are dropped. Both tests also lose responses to saves that
 * did succeed, and compare the stored policy afterwards.
 */
import { getPortalByName } from '../standins/backend/data/backendData';
import { BUILDINGS, SUPERMARKETS } from '../standins/backend/sample/portals';
import { expect, signIn, test } from './harness';

test('a platform owner who changes security policies does not undo another owner’s changes', async ({
  page,
  backend,
}) => {
  const { data, log } = backend;
  const buildings = getPortalByName(data, BUILDINGS);
  // The version has to rise with the change, as a real save would do, or the page's outdated
  // version would go unnoticed. The object is replaced as a whole, so read `data.platformPolicy`
  // anew after each call.
  function otherOwnerSaves(changed: Partial<typeof data.platformPolicy>) {
    data.platformPolicy = { ...data.platformPolicy, ...changed, version: data.platformPolicy.version + 1 };
  }

  await signIn(page, backend, 'helena@tovalin.example', SUPERMARKETS);
  await page.goto('/plataforma/politicas-seguranca');
  await page.getByRole('tab', { name: 'Limites de sessões' }).click();
  const most = page.getByLabel('Máximo permitido aos Portais').first();
  const save = page.getByRole('button', { name: 'Salvar alterações' });
  await most.fill('21');
  await expect(page.getByText('Limite deve estar entre 1 e 20')).toBeVisible();
  await expect(save).toBeDisabled();
  // 3 is valid but lower than the 5 sessions this Portal allows, so applying it means adjusting
  // the Portal. That is what makes the impact dialog appear.
  await most.fill('3');

  otherOwnerSaves({ login_max_attempts_default: 4 });
  await save.dblclick();
  await page.getByRole('button', { name: 'Atualizar e revisar novamente' }).click();
  await expect(page.getByText('Versão 2')).toBeVisible();
  // The reload brought in version 2 with the other owner's change, but kept the value typed here.
  await expect(most).toHaveValue('3');

  const preview = backend.interference.holdResponse('POST /plataforma/politicas-seguranca/preview-impacto');
  await save.dblclick();
  // The preview is held until both clicks are done, so the second one always meets a pending
  // request.
  await preview.arrived;
  preview.release();
  const impact = page.getByRole('dialog', { name: 'Revisar ajustes necessários' });
  // The texts of two neighbouring cells run together here: from 5 sessions to 3.
  await expect(impact.getByRole('row', { name: BUILDINGS })).toContainText('5 sessões3 sessões');
  const confirm = page.getByRole('button', { name: 'Confirmar ajustes e aplicar' });
  await expect(confirm).toBeDisabled();

  // the page has loaded the other owner's change, but this owner confirmed the state before it
  otherOwnerSaves({ refresh_days_default: 20 });
  backend.interference.refuse('PUT /plataforma/politicas-seguranca', 500, 'INTERNAL_ERROR');
  await impact.getByRole('checkbox').check();
  await confirm.dblclick();
  await expect(impact.getByText('Não foi possível concluir a operação.')).toBeVisible();
  await expect(page.getByText('Versão 3')).toBeVisible();
  await confirm.dblclick();
  await page.getByRole('button', { name: 'Atualizar e revisar novamente' }).click();
  // Neither failed attempt may have touched the Portal, so its limit is still 5.
  expect(buildings.politica.overrides.max_sessions_per_user).toBe(5);

  // The state has changed, so the impact is worked out afresh and has to be confirmed again.
  await save.click();
  await impact.getByRole('checkbox').check();
  await confirm.dblclick();
  await expect(page.getByText('(1 Portal(is) saneado(s) automaticamente)')).toBeVisible();
  await expect(save).toBeDisabled();
  // One was refused with an error, one was based on an outdated state and one succeeded. A double
  // click that sent two would raise the count.
  expect(log.matching('PUT /plataforma/politicas-seguranca')).toHaveLength(3);
  expect(buildings.politica.overrides.max_sessions_per_user).toBe(3);
  // Both changes of the other owner, 4 and 20, must stand next to this owner's 3.
  expect(data.platformPolicy).toMatchObject({
    max_sessions_per_user_max: 3,
    login_max_attempts_default: 4,
    refresh_days_default: 20,
  });

  // the change was saved although its response got lost, so there is nothing left to confirm
  await most.fill('2');
  await save.click();
  await impact.getByRole('checkbox').check();
  backend.interference.loseResponse('PUT /plataforma/politicas-seguranca');
  await confirm.click();
  await expect(page.getByText('Políticas globais salvas com sucesso.')).toBeVisible();
  expect(buildings.politica.overrides.max_sessions_per_user).toBe(2);
});

test('an administrator who changes a Portal’s security policies does not undo a colleague’s changes', async ({
  page,
  backend,
}) => {
  const portal = getPortalByName(backend.data, BUILDINGS);
  await signIn(page, backend, 'fernanda@sabia.example', BUILDINGS);
  await page.getByRole('link', { name: 'Políticas de segurança' }).click();
  // Text boxes, switches and units recur in the rules, so each is looked up within the group of
  // its rule.
  const rule = (name: string) => page.getByRole('group', { name });
  const save = page.getByRole('button', { name: 'Salvar alterações' });

  // an empty field means the minimum; the platform's own value doesn't count as the Portal's
  const length = rule('Mínimo de caracteres');
  await length.getByRole('textbox').fill('');
  await expect(length).toContainText('Personalizado');
  await length.getByRole('textbox').fill('8');
  await expect(length).toContainText('Herdado da Plataforma');
  await page.getByRole('tab', { name: 'Duração' }).click();
  const idle = rule('Desconexão por inatividade');
  await idle.getByRole('switch').check();
  await idle.getByRole('textbox').fill('24');
  await idle.getByLabel('Unidade').selectOption('dias');
  // 1.5 days is not a whole number of days, so on leaving the field it becomes 1.5 × 24 = 36
  // hours.
  await idle.getByRole('textbox').fill('1,5');
  await idle.getByRole('textbox').blur();
  await expect(idle.getByRole('textbox')).toHaveValue('36');
  await expect(idle.getByLabel('Unidade')).toHaveValue('horas');

  // a number with a thousands separator is invalid: nothing is saved, whichever tab is open
  const most = rule('Sessões simultâneas totais no Portal');
  await idle.getByRole('textbox').fill('1.500');
  await page.getByRole('tab', { name: 'Sessões simultâneas' }).click();
  await most.getByRole('switch').check();
  // A number of sessions may have the separator, as 10.000 below does. What stops the save is the
  // duration on the other tab, so that tab has to open and its field take the focus.
  await most.getByRole('textbox').fill('1.500');
  await save.click();
  await expect(idle.getByRole('textbox')).toBeFocused();
  await expect(idle).toContainText('sem ponto nos milhares');
  // in minutes, the value is unambiguous
  await idle.getByLabel('Unidade').selectOption('minutos');
  await expect(idle.getByRole('textbox')).toHaveValue('1500');
  // The same 36 hours in minutes: 36 × 60 = 2,160. The edits are now valid, so the save gets as
  // far as the version conflict.
  await idle.getByRole('textbox').fill('2.160');

  // `version` keeps the number from before all saves, and later checks count from it: the
  // colleague's save makes it +1, the administrator's +2, and the two restores +3 and +4.
  const { version, overrides } = portal.politica;
  portal.politica = { version: version + 1, overrides: { ...overrides, login_max_attempts: 3 } };
  await save.dblclick();
  await page.getByRole('button', { name: 'Recarregar políticas atualizadas' }).click();
  await expect(page.getByText('Políticas recarregadas')).toBeVisible();
  // the colleague may have changed the same rules, so the administrator's own edits are gone
  await expect(save).toBeHidden();
  await page.getByRole('tab', { name: 'Proteção de login' }).click();
  await rule('Tempo de bloqueio temporário').getByRole('textbox').fill('45');
  // the platform's highest and lowest allowed values are valid, too
  await page.getByRole('tab', { name: 'Sessões simultâneas' }).click();
  // The reload discarded this switch and its value, so both are set again.
  await most.getByRole('switch').check();
  await most.getByRole('textbox').fill('10.000');
  await page.getByRole('tab', { name: 'Duração' }).click();
  await idle.getByRole('switch').check();
  await idle.getByLabel('Unidade').selectOption('minutos');
  await idle.getByRole('textbox').fill('5');
  backend.interference.loseResponse('PUT /politicas-seguranca');
  await save.dblclick();
  // saved, although the response got lost
  await expect(save).toBeHidden();
  // The whole policy is compared: a minimum length of 10 shows that the 8 typed earlier is gone,
  // and 3 attempts that the colleague's change is still there.
  expect(portal.politica).toEqual({
    version: version + 2,
    overrides: {
      password_min_length: 10,
      max_sessions_per_user: 5,
      password_require_number: true,
      login_max_attempts: 3,
      login_lock_minutes: 45,
      inactivity_minutes: 5,
      max_sessions_per_portal: 10_000,
    },
  });

  async function restoreAll() {
    await page.getByRole('button', { name: 'Restaurar todos os padrões' }).click();
    await page.getByRole('button', { name: 'Confirmar restauração' }).dblclick();
  }
  // a restore saved without a response must not be applied again over later edits
  backend.interference.loseResponse('PUT /politicas-seguranca');
  await restoreAll();
  await expect(page.getByRole('dialog')).toContainText('Verifique sua conexão');
  await page.getByRole('button', { name: 'Cancelar' }).click();
  // Cancelling doesn't bring the old rules back: the page shows what the backend has already
  // restored.
  await expect(idle).toContainText('Herdado da Plataforma');

  await idle.getByRole('switch').check();
  await restoreAll();
  await expect(page.getByText('salvas com sucesso')).toBeVisible();
  // The lost restore and this one each count once, despite the double clicks.
  expect(portal.politica).toEqual({ version: version + 4, overrides: {} });
});
