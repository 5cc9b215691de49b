/* Uses the store as a C program does. This also shows that the header is C, and that the library exports all
 * functions. */

#include <stdio.h>
#include <string.h>

#include "store/velmora5.h"

/* Returns 1 for a failure, so that main() can add them up and go on. */
static int check(int holds, const char* what) {
    if (!holds) fprintf(stderr, "failed: %s\n", what);
    return holds ? 0 : 1;
}

int main(void) {
    VM5_SessionHandle session = VM5_newSession();
    /* The one reference that main() holds; giving it back at the end must leave 0. */
    VM5_addRefCount(session);

    int failures = check(VM5_appendItems(VM5_getRoot(session), 100, 2) == VM5_ERROR_NONE, "append items");
    VM5_ItemHandle item = VM5_getItem(VM5_getRoot(session), 100, 1);
    failures += check(VM5_setUtf8(item, 1002, "Fuel pressure") == VM5_ERROR_NONE, "set a text");

    char name[32] = "";
    /* The length counts the terminating zero: 13 characters and 1. */
    failures += check(VM5_getUtf8(item, 1002, name, sizeof name) == 14, "the text's length");
    failures += check(strcmp(name, "Fuel pressure") == 0, "the text");
    failures += check(VM5_deleteItem(item) == VM5_ERROR_NONE, "delete an item");
    failures += check(VM5_getItemCount(VM5_getRoot(session), 100) == 1, "one item is left");

    char file[1000];
    VM5_FileParams memory = {VM5_FILE_MEMORY, sizeof file, file, NULL, NULL};
    /* The size was the room in the buffer. It becomes the length of the file, so that opening
       reads no further than what was saved. */
    memory.size = VM5_saveSize(session, &memory);
    failures += check(VM5_save(session, &memory) == VM5_ERROR_NONE, "save");
    /* Empties the session first, so that the item can only come from the file. */
    VM5_deleteItems(VM5_getRoot(session), 100);
    failures += check(VM5_open(session, &memory) == VM5_ERROR_NONE, "open");
    failures += check(VM5_getItemCount(VM5_getRoot(session), 100) == 1, "the item is back");
    failures += check(VM5_remRefCount(session) == 0, "end the session");
    /* The exit status is the number of failed checks, so 0 means success. */
    return failures;
}
