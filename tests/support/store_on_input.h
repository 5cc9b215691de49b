/* For small programs in C that read a store as others would. */

#include <stdio.h>

#include "store/velmora5.h"

/* The session of the store on the standard input, at most 64 KB; null when it is none. */
static VM5_SessionHandle openStoreOnInput(void) {
    static char file[1 << 16];
    VM5_FileParams memory = {VM5_FILE_MEMORY, 0, file, NULL, NULL};
    memory.size = fread(file, 1, sizeof file, stdin);
    VM5_SessionHandle session = VM5_newSession();
    VM5_addRefCount(session);
    return VM5_open(session, &memory) == VM5_ERROR_NONE ? session : NULL;
}
