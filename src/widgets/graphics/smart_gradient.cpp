/*
 * Lets gradients follow each other through signals: a change in one sets the value of its
 * followers, which then emit their own change. Each follower holds two connections to its source,
 * one for changes and one for its end. When a source is destroyed, its followers move to the
 * gradient that it followed itself, or keep their value if there was none. Circles are refused, so
 * changes and recursive queries come to an end.
 */
#include "widgets/graphics/smart_gradient.h"

#include <utility>

#include "framework/base/translate.h"

namespace qwx {

namespace {

/// Returns the source of all unset gradients. It is never destroyed, as gradients may follow it until the
/// program ends.
const SmartGradient* unsetGradient() {
    // Uses the constructor for fixed gradients, which follows nothing. The default constructor
    // would call this function again during the initialisation.
    static const auto* const unset = new SmartGradient(Gradient());
    return unset;
}

} // namespace

// Sets the pointer without connecting signals, as the shared unset gradient neither changes nor
// ends.
SmartGradient::SmartGradient() : followed(unsetGradient()) {}

SmartGradient::SmartGradient(quor::String name, quor::String reference)
    : ownName(std::move(name)), ownReference(std::move(reference)) {}

SmartGradient::SmartGradient(const SmartGradient& other) : GuardedObject() {
    *this = other;
}

SmartGradient& SmartGradient::operator=(const SmartGradient& other) {
    if (this == &other) return *this;
    const Gradient gradient = other.value; // a copy, as following the source may change `other`
    setSource(other.followed);
    // Needed when the other gradient is fixed, as a null source leaves the old value.
    setValue(gradient);
    return *this;
}

SmartGradient::~SmartGradient() {
    // Sent while `followed` is still set, since the followers read it to find their next source.
    ending.emit();
}

void SmartGradient::setSource(const SmartGradient* source) {
    if (source == followed) return;
    // Checked before disconnecting, so that a refused source leaves the present connections
    // intact.
    if (source && source->dependsOn(this))
        throw CircularReferenceError(quor::translate("SmartGradient: Circular reference detected."));
    sourceChange.disconnect();
    sourceEnd.disconnect();
    followed = source;
    if (!source) return;
    sourceChange = source->changed.connect(this, [this] { setValue(followed->value); });
    // If A follows B and B follows C, the end of B makes A follow C.
    sourceEnd = source->ending.connect(this, [this] { setSource(followed->followed); });
    setValue(source->value);
}

void SmartGradient::setFixedValue(const Gradient& gradient) {
    setSource(nullptr);
    setValue(gradient);
}

bool SmartGradient::isUnset() const {
    return followed == unsetGradient();
}

quor::String SmartGradient::name() const {
    // An unset gradient returns its empty name here; asking the shared one would give the general
    // name below.
    if (!ownName.empty() || isUnset()) return ownName;
    return followed ? followed->name() : quor::translate("{Gradient}");
}

quor::String SmartGradient::reference() const {
    // A gradient's own reference comes first, then that of its source. It is empty for a fixed
    // gradient without one.
    return ownReference.empty() && followed ? followed->reference() : ownReference;
}

bool SmartGradient::dependsOn(const SmartGradient* other) const {
    return other == this || (followed && followed->dependsOn(other));
}

void SmartGradient::setValue(const Gradient& gradient) {
    // Equal values stop here, so a change isn't passed on along the chain without need.
    if (gradient == value) return;
    value = gradient;
    changed.emit();
}

} // namespace qwx
