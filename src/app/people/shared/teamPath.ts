import type { OperationalLink } from '../../../client/records/people/user';

type TeamNode = Pick<OperationalLink, 'id' | 'nome' | 'equipe_pai_id'>;

/** Path of a team, such as "Operações > Regional Sul", without parents that are missing in `nodes`. */
export function teamPath(nodes: TeamNode[], link: OperationalLink): string {
  const nodeOf = (id: string | null) => nodes.find((node) => node.id === id);
  const path: TeamNode[] = [];
  let node: TeamNode | undefined = nodeOf(link.id) ?? link;
  while (node && !path.includes(node)) {
    path.unshift(node);
    node = nodeOf(node.equipe_pai_id);
  }
  if (path.length > 1) return path.map(({ nome }) => nome || 'Nó sem nome').join(' > ');
  return [link.equipe_pai_nome, link.nome].filter(Boolean).join(' > ');
}
