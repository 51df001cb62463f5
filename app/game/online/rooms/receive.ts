/** Passes the service's messages on to the functions that handle them. */
import type { MessageOf, ServiceMessage } from "../../core/online-messages";

type MessageType = ServiceMessage["type"];
type Handler<Type extends MessageType> = (message: MessageOf<ServiceMessage, Type>) => void;

const handlers = new Map<MessageType, ((message: never) => void)[]>();

/** Calls the handler with every message of this type. A type may have several handlers. */
export function receive<Type extends MessageType>(type: Type, handler: Handler<Type>): void {
  handlers.set(type, [...(handlers.get(type) ?? []), handler]);
}

export function dispatch(message: ServiceMessage): void {
  for (const handler of handlers.get(message.type) ?? []) handler(message as never);
}
