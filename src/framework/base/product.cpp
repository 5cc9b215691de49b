#include "framework/base/product.h"

namespace quor::product {

const char* const version = VARNETH_VERSION;
const char* const fullTitle = "QUOR Varneth " VARNETH_VERSION;

} // namespace quor::product
