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
    const GuardedPtr<DescribedProperty> self(this);
    std::unique_ptr<UndoStep> step = undoTarget ? undoTarget->openUndoStep() : nullptr;
    std::exception_ptr failure;
    try {
        write();
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    if (self) notifyValueChanged();
    if (step) step->setName(self ? undoText() : translate("Property Change"));
    step.reset(); // no message box while the step is open
    if (failure) handlePropertyError(failure);
}

String DescribedProperty::undoText() const {
    if (isExpired()) return translate("Property Change");
    return translate("Set %0 to %1").arg(getLabel()).arg(shortened(getStringValue()));
}

} // namespace quor
