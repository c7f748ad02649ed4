/**
 * Converts between a list's filters and the URL parameters of its page, so that users can share a filtered list and
 * return to it.
 */
import {
  type FilterDefinition,
  type FilterDefinitions,
  type FilterOption,
  type FilterValues,
  getChoiceIfFitsInUrl,
  initialFilterValues,
} from '../filters/filterDefinitions';

/** Returns the names of the URL parameters that a page uses for its filters. */
export function listFilterUrlParams(definitions: FilterDefinitions): string[] {
  return Object.entries(definitions).flatMap(([name, definition]) =>
    definition.type === 'period' ? definition.params : name,
  );
}

/**
 * Reads the filters from the page's URL. Missing parameters keep the initial value; values that aren't offered are
 * ignored.
 */
export function parseFilterUrlParams<Definitions extends FilterDefinitions>(
  definitions: Definitions,
  query: URLSearchParams,
): FilterValues<Definitions> {
  const initial: FilterValues = initialFilterValues(definitions);
  const parseValue = (name: string, definition: FilterDefinition) => {
    if (definition.type === 'period') return definition.params.map((end) => query.get(end) ?? '');
    const text = query.get(name);
    if (text === null || definition.type === 'text') return text ?? initial[name];
    const chosen = text.split(',').flatMap((choice) => findMatchingOptionValue(definition.options, choice));
    return definition.type === 'multiple' ? chosen : (chosen[0] ?? initial[name]);
  };
  return Object.fromEntries(
    Object.entries(definitions).map(([name, definition]) => [name, parseValue(name, definition)]),
  ) as FilterValues<Definitions>;
}

/**
 * Returns the option that matches a value from the URL, ignoring case, as users edit URLs by hand. Before the options
 * are loaded, any value is accepted.
 */
function findMatchingOptionValue(options: FilterOption[], written: string): string | [] {
  const choice = decodeUriIfValid(written).trim();
  const values = options.map(({ value }) => value).filter(Boolean);
  if (!choice || values.length === 0) return choice || [];
  return values.find((value) => value.toLowerCase() === choice.toLowerCase()) ?? [];
}

function decodeUriIfValid(written: string): string {
  try {
    return decodeURIComponent(written);
  } catch {
    return written;
  }
}

/**
 * Returns URL parameters for filters that differ from their initial values. Choices too long for a URL are left out.
 */
export function buildFilterUrlParams(
  definitions: FilterDefinitions,
  values: FilterValues,
): Record<string, string> {
  const initial = initialFilterValues(definitions);
  const written: Record<string, string> = {};
  for (const [name, definition] of Object.entries(definitions)) {
    const value = getChoiceIfFitsInUrl(definition, values[name] ?? '') ?? [];
    if (definition.type === 'period') {
      definition.params.forEach((end, index) => {
        written[end] = value[index] ?? '';
      });
    } else if (value.join() !== [initial[name] ?? ''].flat().join()) {
      // encodes each choice, as commas separate them
      written[name] = definition.type === 'text' ? value.join() : value.map(encodeURIComponent).join();
    }
  }
  return written;
}

/** Adds a note below each filter whose choice is too long for the URL. */
export function addNotesToFiltersTooLongForUrl<Definitions extends FilterDefinitions>(
  definitions: Definitions,
  values: FilterValues<Definitions>,
): Definitions {
  const noted: FilterDefinitions = { ...definitions };
  for (const [name, definition] of Object.entries(definitions)) {
    if (getChoiceIfFitsInUrl(definition, values[name] ?? '') === null)
      noted[name] = { ...definition, help: TOO_LONG_FOR_URL };
  }
  return noted as Definitions;
}

const TOO_LONG_FOR_URL =
  'São opções demais para o endereço da página: quem volta à lista não as encontra marcadas.';
