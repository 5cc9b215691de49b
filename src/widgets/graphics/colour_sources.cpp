/*
 * Gives colours to observers, from fixed values, the desktop, mixtures and preferences. Mixtures
 * and preferences also observe the sources they use, so a change travels from source to source up
 * to whatever shows the colour. A mixture stores its result and passes on only real changes, while
 * a preference passes on each one.
 */
#include "widgets/graphics/colour_sources.h"

#include "framework/base/numbers.h"
#include "widgets/graphics/colour_groups.h"

namespace qwx {

using quor::ColourRgba;
using quor::String;

namespace {

String tintText(const String& first, const String& second, float share) {
    return String("tint(%0, %1, %2)").arg(first).arg(second).arg(quor::formatDouble(share, 'f', 2));
}

} // namespace

InvalidColourSource& InvalidColourSource::instance() {
    static auto& source = *new InvalidColourSource; // never destroyed, so that it outlives all colours
    return source;
}

String ColourSourceStatic::reference() const {
    return ColourGroupStatic::instance().reference(*this);
}

// The desktop's colour is read on each call, so it needs no update when the desktop changes. A
// replacement counts as soon as its alpha isn't 0.
ColourRgba ColourSourceSystem::colour() const {
    return replacement.alpha ? replacement : toColourRgba(wxSystemSettings::GetColour(index));
}

String ColourSourceSystem::reference() const {
    return ColourGroupSystem::instance().reference(*this);
}

// `value` must stay declared after the other three members, as `mixed` reads them. A source used
// twice is observed once, and the destructor removes it once.
ColourSourceTint::ColourSourceTint(IColourSource* first, IColourSource* second, float share)
    : first(first), second(second), share(share), value(mixed()) {
    if (first) first->addObserver(this);
    if (second && second != first) second->addObserver(this);
}

ColourSourceTint::~ColourSourceTint() {
    if (first) first->removeObserver(this);
    if (second && second != first) second->removeObserver(this);
}

void ColourSourceTint::addObserver(IColourObserver* observer) {
    ObservedColour::addObserver(observer);
    ++observerCount;
}

void ColourSourceTint::removeObserver(IColourObserver* observer) {
    ObservedColour::removeObserver(observer);
    // The object may be gone after this line, so nothing can follow it. It must therefore be
    // created with `new`. A new tint without observers stays until one has been added and removed
    // again.
    if (--observerCount == 0) delete this;
}

String ColourSourceTint::name() const {
    return tintText(first ? first->name() : String(), second ? second->name() : String(), share);
}

String ColourSourceTint::reference() const {
    return tintText(first ? first->reference() : String(), second ? second->reference() : String(), share);
}

bool ColourSourceTint::dependsOn(const IColourSource* other) const {
    return other == this || (first && first->dependsOn(other)) || (second && second->dependsOn(other));
}

void ColourSourceTint::colourChanged(IColourSource*) {
    const ColourRgba colour = mixed();
    if (colour == value) return;
    // The new value is stored first, so that observers who ask for the colour during the
    // announcement get it.
    value = colour;
    announceChange();
}

void ColourSourceTint::sourceReplaced(IColourSource* old, IColourSource* replacement) {
    const bool isKnown = replacement == first || replacement == second;
    if (old != first && old != second) return;
    // The new source is observed before the old one is left. If the old one is a tint, leaving it
    // may destroy it, and with it another tint that only it was holding. A replacement that is
    // already the other source needs no second registration.
    if (replacement && !isKnown) replacement->addObserver(this);
    old->removeObserver(this);
    if (first == old) first = replacement;
    if (second == old) second = replacement;
}

// Fractions are cut off: a share of 0.25 from 0 to 255 gives 63. `low` and `high` are the two ends
// and may be in either order.
ColourRgba ColourSourceTint::mixed() const {
    const ColourRgba from = first ? first->colour() : ColourRgba{};
    const ColourRgba to = second ? second->colour() : ColourRgba{};
    const auto channel = [this](int low, int high) {
        return static_cast<uint8_t>((high - low) * static_cast<double>(share) + low);
    };
    return {channel(from.red, to.red), channel(from.green, to.green), channel(from.blue, to.blue),
            channel(from.alpha, to.alpha)};
}

ColourSourcePreference::ColourSourcePreference(IColourSource* initial, String name)
    : chosen(initial), text(std::move(name)) {
    chosen.addObserver(this);
}

// The end is announced while the members still exist, so observers can still ask for name and
// colour.
ColourSourcePreference::~ColourSourcePreference() {
    chosen.removeObserver(this);
    announceEnd(nullptr);
}

String ColourSourcePreference::reference() const {
    return ColourGroupPreferences::instance().reference(*this);
}

// Follows the chain of sources: a preference set to a tint of "Red" depends on the tint and on
// "Red".
bool ColourSourcePreference::dependsOn(const IColourSource* other) const {
    return other == this || chosen.dependsOn(other);
}

void ColourSourcePreference::colourChanged(IColourSource*) {
    announceChange();
}

} // namespace qwx
