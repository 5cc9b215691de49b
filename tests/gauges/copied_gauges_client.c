/* Reads copied gauges from its input, as another program would, and prints the name of each. */

#include "support/store_on_input.h"

enum { TID_GAUGE = 109, TID_GROUP = 110, TID_COPY_DATA = 241, VID_NAME = 1002 };

int main(void) {
    VM5_SessionHandle session = openStoreOnInput();
    if (!session) return 1;

    VM5_ItemHandle data = VM5_getItem(VM5_getRoot(session), TID_COPY_DATA, 0);
    for (uint32_t i = 0; i < VM5_getItemCount(data, TID_GROUP); ++i) {
        VM5_ItemHandle group = VM5_getItem(data, TID_GROUP, i);
        for (uint32_t j = 0; j < VM5_getItemCount(group, TID_GAUGE); ++j) {
            char name[64] = "";
            VM5_getUtf8(VM5_getItem(group, TID_GAUGE, j), VID_NAME, name, sizeof name);
            printf("%s%s", j ? " " : "", name);
        }
        printf("\n");
    }
    VM5_remRefCount(session);
    return 0;
}
