/** Any one of them opens the area of targets, and the phone's copy of them. */
export const TARGET_PERMISSIONS = [
  'LOCAIS_VISUALIZAR',
  'LOCAIS_CRIAR',
  'LOCAIS_EDITAR',
  'LOCAIS_EXCLUIR',
  'LOCAIS_EXPORTAR',
  'LOCAIS_IMPORTAR',
  'LOCAIS_GERENCIAR',
];
