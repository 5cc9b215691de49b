#include "widgets/properties/typed_property.h"

#include <exception>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "widgets/properties/property_errors.h"

namespace quor {

namespace {

constexpr size_t longestValue = 16;
constexpr size_t shortenedValue = 13;

String shortened(const String& value) {
    return value.length() > longestValue ? value.Left(shortenedValue) + L"\u2026" : value;
}

/// Where the first error is kept during nested writes.
std::exception_ptr* outermostFailure = nullptr;

void report(const std::exception_ptr& failure) {
    try {
        std::rethrow_exception(failure);
    } catch (const std::exception& reason) {
        handlePropertyError(reason);
    }
}

} // namespace

void DescribedProperty::edit(const std::function<void()>& write) {
    const Guard self(this);
    std::unique_ptr<UndoStep> step = undoTarget ? undoTarget->openUndoStep() : nullptr;
    std::exception_ptr failure;
    std::exception_ptr& first = outermostFailure ? *outermostFailure : failure;
    try {
        const ValueScope nested(outermostFailure, &first);
        write();
    } catch (const std::exception&) {
        if (!first) first = std::current_exception();
    }
    if (self.isAlive()) notifyValueChanged();
    if (step) step->setName(self.isAlive() ? undoText() : translate("Property Change"));
    step.reset(); // first, as the report may be a message box
    if (failure) report(failure);
}

String DescribedProperty::undoText() const {
    if (isExpired()) return translate("Property Change");
    String value = getStringValue();
    if (dynamic_cast<const TypedProperty<bool>*>(this)) { // it has no text for users, as it is a check box
        if (value == "1") value = translate("On");
        if (value == "0") value = translate("Off");
    }
    return translate("Set %0 to %1").arg(getLabel()).arg(shortened(value));
}

} // namespace quor
