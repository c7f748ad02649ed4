/*
 * Hands the name 'prepared' to playRefusals and awaits it while loading.
 */
import { playRefusals } from './playRefusals';

await playRefusals('prepared');
