/** Time to digest data for the vault: the canonical JSON must cost little compared with the hash. */
import { randomUUID } from 'node:crypto';
import { canonicalJson, digestCanonicalJson } from '../../src/text/data/canonicalJson';
import { sha256Hex } from '../../src/text/data/digests';
import { measureFastest } from '../timing';

const BYTES = 700_000;
const ROUNDS = 100;

function buildSampleWorkPackage(): unknown {
  const items: object[] = [];
  // The update runs after the body, so it adds the length of the item just pushed. It counts
  // characters, and accented letters take two bytes in UTF-8, which is why the figure's name
  // reports the encoded size instead of `BYTES`.
  for (let length = 0; length < BYTES; length += JSON.stringify(items.at(-1)).length) {
    items.push({
      id: randomUUID(),
      titulo: 'O extintor está sinalizado e desobstruído?',
      descricao: null,
      tipo_pergunta_codigo: 'ESCOLHA_UNICA',
      ordem: items.length,
      peso: 1,
      ativa: true,
      obrigatoria: true,
      snapshot_id: randomUUID(),
      options: ['Sim', 'Não', 'Não se aplica'].map((descricao, ordem) => ({
        id: randomUUID(),
        descricao,
        ordem,
        pontuacao: ordem * 2.5,
        ativa: true,
        snapshot_id: randomUUID(),
      })),
      rules: [],
    });
  }
  // parsed from JSON, like data from the server or the vault
  return JSON.parse(JSON.stringify({ items }));
}

export async function run() {
  const contents = buildSampleWorkPackage();
  // Prepared outside the measured work, so that `hash` below is the time of SHA-256 alone.
  const bytes = new TextEncoder().encode(canonicalJson(contents));
  // Serializes and encodes in every round, as a digest must, but leaves members in their given
  // order. Its gap to `digest` is thus what the canonical form costs.
  const unsorted = await measureFastest(ROUNDS, () =>
    sha256Hex(new TextEncoder().encode(JSON.stringify(contents))),
  );
  // With 6 ms here and 4 ms for the bare hash, the first figure reads "1.5 times (6.0 ms)".
  const digest = await measureFastest(ROUNDS, () => digestCanonicalJson(contents));
  const hash = await measureFastest(ROUNDS, () => sha256Hex(bytes));
  return [
    {
      name: `Digest of a package of ${Math.round(bytes.length / 1000)} kB, against the bare SHA-256 of its bytes`,
      value: `${(digest / hash).toFixed(1)} times (${digest.toFixed(1)} ms)`,
    },
    {
      name: 'The same, against JSON.stringify and SHA-256 without the order of members',
      value: `${(digest / unsorted).toFixed(1)} times`,
    },
  ];
}
