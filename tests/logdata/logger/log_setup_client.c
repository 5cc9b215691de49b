/* Opens a file of log rates, as another program would, and prints each name with its rate's code. */

#include "support/store_on_input.h"

enum { TID_OUTPUT = 107, TID_JWXX_LOGGER = 162, VID_NAME = 1002, VID_ABS_RATE = 1050 };

int main(void) {
    VM5_SessionHandle session = openStoreOnInput();
    if (!session) return 1;

    VM5_ItemHandle logger = VM5_getItem(VM5_getRoot(session), TID_JWXX_LOGGER, 0);
    for (uint32_t i = 0; i < VM5_getItemCount(logger, TID_OUTPUT); ++i) {
        VM5_ItemHandle entry = VM5_getItem(logger, TID_OUTPUT, i);
        char name[64] = "";
        uint8_t rate = 255;
        VM5_getUtf8(entry, VID_NAME, name, sizeof name);
        VM5_getValue(entry, VID_ABS_RATE, &rate, sizeof rate);
        printf("%s=%d\n", name, rate);
    }
    VM5_remRefCount(session);
    return 0;
}
