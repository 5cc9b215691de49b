#include "widgets/properties/typed_property.h"

#include "framework/base/translate.h"
#include "widgets/properties/property_errors.h"

namespace quor {

namespace {

constexpr size_t longestValue = 16;
constexpr size_t shortenedValue = 13;

String shortened(const String& value) {
    return value.length() > longestValue ? value.Left(shortenedValue) + L"\u2026" : value;
}

} // namespace

void DescribedProperty::edit(const std::function<void()>& write) {
    const Guard self(this);
    std::unique_ptr<UndoStep> step = undoTarget ? undoTarget->openUndoStep() : nullptr;
    const auto finish = [&] {
        if (self.isAlive()) notifyValueChanged();
        if (step) step->setName(self.isAlive() ? undoText() : translate("Property Change"));
        step.reset();
    };
    try {
        write();
    } catch (const std::exception& failure) {
        finish(); // first: the report may be a message box
        return handlePropertyError(failure);
    }
    finish();
}

String DescribedProperty::undoText() const {
    if (isExpired()) return translate("Property Change");
    return translate("Set %0 to %1").arg(getLabel()).arg(shortened(getStringValue()));
}

} // namespace quor
