#include "widgets/inputs/several_values.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/unread_text.h"

namespace qwx {

static bool showsSeveral(const wxWindow& field) {
    if (const auto* const edit = dynamic_cast<const TextEdit*>(&field)) return edit->showsMultiple();
    return std::ranges::any_of(field.GetChildren(),
                               [](const wxWindow* child) { return showsSeveral(*child); });
}

bool refusesStep(const wxWindow& field) {
    if (!showsSeveral(field)) return false;
    fieldRemarked().emit(quor::translate("These values differ. Type the one that all are to have."));
    return true;
}

} // namespace qwx
