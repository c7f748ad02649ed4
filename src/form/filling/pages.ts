/** Display order of sections and questions, and division of sections into pages. */
import type { FormSection } from '../records/formRecords';

interface Ordered {
  id: string;
  ordem: number;
}

export function compareByOrderThenId(one: Ordered, other: Ordered): number {
  return one.ordem - other.ordem || one.id.localeCompare(other.id);
}

/** Expects `sections` without the hidden ones, so that these never start a page. */
export function paginateSections(sections: readonly FormSection[]): FormSection[][] {
  const pages: FormSection[][] = [];
  for (const section of sections) {
    const page = pages.at(-1);
    if (page && !section.nova_pagina) page.push(section);
    else pages.push([section]);
  }
  return pages;
}
