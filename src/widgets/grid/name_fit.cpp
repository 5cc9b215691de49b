/*
 * Grades a name from 4, for an equal text, down to 0.
 */
#include "widgets/grid/name_fit.h"

namespace qwx {

int nameFit(const quor::String& name, const quor::String& typed) {
    const wxString text = name.Lower(), part = typed.Lower();
    // The strictest test comes first, as an equal text would pass all the others too.
    return text == part            ? 4
           : text.StartsWith(part) ? 3
           : text.EndsWith(part)   ? 2
           : text.Contains(part)   ? 1
                                   : 0;
}

} // namespace qwx
