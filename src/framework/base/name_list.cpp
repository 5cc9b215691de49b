/*
 * Joins names with commas, but keeps only the first 20: 23 names end with "and 3 more" before
 * translation.
 */
#include "framework/base/name_list.h"

#include "framework/base/translate.h"

namespace quor {

String listOfNames(StringList names) {
    constexpr size_t mostNames = 20;
    const size_t count = names.size();
    if (count > mostNames) {
        names.resize(mostNames);
        names.push_back(translate("and %0 more").arg(count - mostNames));
    }
    return join(names, ", ");
}

} // namespace quor
