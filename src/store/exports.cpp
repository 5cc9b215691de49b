#include "store/velmora5.h"

const char* VM5_version(void) {
    return VARNETH_VERSION;
}
