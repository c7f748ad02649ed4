/** The order in which sections and questions are shown, and where a new page begins. */
import type { FormSection } from '../records/formRecords';

interface Ordered {
  id: string;
  ordem: number;
}

export function compareByOrderThenId(one: Ordered, other: Ordered): number {
  return one.ordem - other.ordem || one.id.localeCompare(other.id);
}

/** Of the sections that are shown, so that a hidden one never breaks a page. */
export function paginateSections(sections: readonly FormSection[]): FormSection[][] {
  const pages: FormSection[][] = [];
  for (const section of sections) {
    const page = pages.at(-1);
    if (page && !section.nova_pagina) page.push(section);
    else pages.push([section]);
  }
  return pages;
}
