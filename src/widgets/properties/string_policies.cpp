#include "widgets/properties/string_policies.h"

namespace quor {

template class Property2<String, StringPropertyPolicy>;
template class Property2<String, LongStringPropertyPolicy>;
template class Property2<String, ReadOnlyStringPolicy>;

} // namespace quor
