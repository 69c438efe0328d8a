/*
 * Tells whether a task is closed or overdue; one dated today, or without a date, isn't overdue.
 */
import { hoje } from './datas.js';

const encerrada = ({ status }) => status === 'Concluído' || status === 'Cancelado';
const vencida = (tarefa) => Boolean(tarefa.data) && tarefa.data < hoje() && !encerrada(tarefa);

export { encerrada, vencida };
