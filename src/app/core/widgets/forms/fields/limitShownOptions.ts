import { createFilterOptions, type FilterOptionsState } from '@mui/material';
import { withPlainSpaces } from '../../../../../text/foldText';

export const MORE_OPTIONS_HINT = 'Digite para encontrar outras opções.';

/**
 * Returns props that limit the list of an `Autocomplete`, as thousands of options would take a second to render. If
 * options are left out, the list ends with `hint`, which can't be chosen.
 */
export function limitShownOptions<Option>(limit: number, hint: Option) {
  const findOptions = createFilterOptions<Option>({ trim: true });
  return {
    filterOptions(options: Option[], state: FilterOptionsState<Option>) {
      const found = findOptions(options, { ...state, inputValue: withPlainSpaces(state.inputValue) });
      return found.length > limit ? [...found.slice(0, limit), hint] : found;
    },
    getOptionDisabled: (option: Option) => option === hint,
    // screen readers read the hint only if the arrow keys reach it
    disabledItemsFocusable: true,
  };
}
