/*
 * Searches a control and everything inside it for a text box that shows several values. A text box
 * answers for itself, so the search ends there.
 */
#include "widgets/inputs/several_values.h"

#include <algorithm>

#include "widgets/inputs/text_edit.h"

namespace qwx {

bool refusesStep(const wxWindow& field) {
    if (const auto* const edit = dynamic_cast<const TextEdit*>(&field)) return edit->showsMultiple();
    return std::ranges::any_of(field.GetChildren(),
                               [](const wxWindow* child) { return refusesStep(*child); });
}

} // namespace qwx
