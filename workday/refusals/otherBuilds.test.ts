/*
 * Registers the refusal tests of three scenarios that need `OTHER_BUILDS` switches.
 */
import { playRefusals } from './playRefusals';

await playRefusals('packaged', 'reconciled', 'started');
