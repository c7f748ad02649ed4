/*
 * Registers the refusal tests of the `created` scenario, including the discard test.
 */
import { playRefusals } from './playRefusals';

await playRefusals('created');
