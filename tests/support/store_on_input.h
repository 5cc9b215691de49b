/* Used by small programs in C that read a store as other programs would. */

#include <stdio.h>

#include "store/velmora5.h"

/* Opens the store on the standard input, of at most 64 KB. Returns null if the input is no store. */
static VM5_SessionHandle openStoreOnInput(void) {
    static char file[1 << 16];
    VM5_FileParams memory = {VM5_FILE_MEMORY, 0, file, NULL, NULL};
    memory.size = fread(file, 1, sizeof file, stdin);
    VM5_SessionHandle session = VM5_newSession();
    VM5_addRefCount(session);
    return VM5_open(session, &memory) == VM5_ERROR_NONE ? session : NULL;
}
