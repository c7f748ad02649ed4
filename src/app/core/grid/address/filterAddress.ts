/** The filters of a list as part of the page's address, under their own names, so that people can share it and come back. */
import {
  type FilterDefinition,
  type FilterDefinitions,
  type FilterOption,
  type FilterValues,
  fittingChoice,
  initialFilterValues,
} from '../filters/filterDefinitions';

/** The parameters that a page's address has for its filters. */
export function filterAddressKeys(definitions: FilterDefinitions): string[] {
  return Object.entries(definitions).flatMap(([name, definition]) =>
    definition.type === 'period' ? definition.params : name,
  );
}

/** What the address doesn't mention stays as the list opens; a choice that isn't offered counts as none. */
export function readFilterAddress<Definitions extends FilterDefinitions>(
  definitions: Definitions,
  query: URLSearchParams,
): FilterValues<Definitions> {
  const initial: FilterValues = initialFilterValues(definitions);
  const askedFor = (name: string, definition: FilterDefinition) => {
    if (definition.type === 'period') return definition.params.map((end) => query.get(end) ?? '');
    const text = query.get(name);
    if (text === null || definition.type === 'text') return text ?? initial[name];
    const chosen = text.split(',').flatMap((choice) => offeredChoice(definition.options, choice));
    return definition.type === 'multiple' ? chosen : (chosen[0] ?? initial[name]);
  };
  return Object.fromEntries(
    Object.entries(definitions).map(([name, definition]) => [name, askedFor(name, definition)]),
  ) as FilterValues<Definitions>;
}

/** People type addresses, too. Until there is something to choose from, any value may be part of it. */
function offeredChoice(options: FilterOption[], written: string): string | [] {
  const choice = readable(written).trim();
  const values = options.map(({ value }) => value).filter(Boolean);
  if (!choice || values.length === 0) return choice || [];
  return values.find((value) => value.toLowerCase() === choice.toLowerCase()) ?? [];
}

function readable(written: string): string {
  try {
    return decodeURIComponent(written);
  } catch {
    return written;
  }
}

/** Only what differs from the list that opens without an address, as far as one can hold it. */
export function writeFilterAddress(
  definitions: FilterDefinitions,
  values: FilterValues,
): Record<string, string> {
  const initial = initialFilterValues(definitions);
  const written: Record<string, string> = {};
  for (const [name, definition] of Object.entries(definitions)) {
    const value = fittingChoice(definition, values[name] ?? '') ?? [];
    if (definition.type === 'period') {
      definition.params.forEach((end, index) => {
        written[end] = value[index] ?? '';
      });
    } else if (value.join() !== [initial[name] ?? ''].flat().join()) {
      // commas stand between the choices
      written[name] = definition.type === 'text' ? value.join() : value.map(encodeURIComponent).join();
    }
  }
  return written;
}

/** Says below a field when the address can't hold what is chosen there. */
export function withAddressNotes<Definitions extends FilterDefinitions>(
  definitions: Definitions,
  values: FilterValues<Definitions>,
): Definitions {
  const noted: FilterDefinitions = { ...definitions };
  for (const [name, definition] of Object.entries(definitions)) {
    if (fittingChoice(definition, values[name] ?? '') === null)
      noted[name] = { ...definition, help: FORGOTTEN };
  }
  return noted as Definitions;
}

const FORGOTTEN = 'São opções demais para o endereço da página: quem volta à lista não as encontra marcadas.';
