/** The totals that one action gives for many features: those of a list's header, and those of the home tab and hubs. */
export { addListStatistics, statisticsOf } from './list-statistics'
export { figureFor, figureFormat, groupingOf, MASK, summaryFigures, type FigureSource } from './summary'
