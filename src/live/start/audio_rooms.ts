/** Audio rooms have no sound yet: until they do, nobody is offered to open one. */
export const audioRoomsWork: boolean = false;
