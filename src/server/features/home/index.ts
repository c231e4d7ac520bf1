export { summaryFigures, type FigureSource } from './figures'
