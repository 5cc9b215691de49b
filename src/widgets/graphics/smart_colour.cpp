/*
 * Keeps a colour value in step with a source that it may follow, and passes changes on to its own
 * observers, so colours can form chains. Each colour has a present and a default source, either of
 * which may be null, and caches a value for both. One function changes the two pointers together
 * with the registrations as observer; it doesn't touch the values, so callers update these
 * afterwards. Circles are refused before anything is changed, which lets the recursive queries
 * along a chain end.
 */
#include "widgets/graphics/smart_colour.h"

#include <array>

#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "widgets/graphics/colour_groups.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/colour_sources.h"

namespace qwx {

using quor::ColourRgba;
using quor::String;

wxColour toWxColour(ColourRgba colour) {
    return {colour.red, colour.green, colour.blue, colour.alpha};
}

ColourRgba toColourRgba(const wxColour& colour) {
    return {colour.Red(), colour.Green(), colour.Blue(), colour.Alpha()};
}

void ObservedColour::announceChange() {
    observers.call(&IColourObserver::colourChanged, this);
}

void ObservedColour::announceEnd(IColourSource* replacement) {
    observers.call(&IColourObserver::sourceReplaced, this, replacement);
}

SmartColour::SmartColour() {
    // The values stay as initialised, since following changes the pointers alone.
    follow(&InvalidColourSource::instance(), &InvalidColourSource::instance());
}

SmartColour::SmartColour(const wxColour& colour) : SmartColour(toColourRgba(colour)) {}

SmartColour::SmartColour(ColourRgba colour) : value(colour), defaultValue(colour) {}

SmartColour::SmartColour(wxSystemColour index) : SmartColour(ColourGroupSystem::instance().at(index)) {}

SmartColour::SmartColour(const String& text) {
    if (const auto colour = quor::colourFromText(text))
        value = defaultValue = *colour;
    else
        setFromText(text);
}

SmartColour::SmartColour(IColourSource* source) {
    // A null source makes the colour unset, not fixed.
    if (!source) source = &InvalidColourSource::instance();
    value = defaultValue = source->colour();
    follow(source, source);
}

SmartColour::SmartColour(const SmartColour& other)
    : ObservedColour(), value(other.value), defaultValue(other.defaultValue) {
    follow(other.followed, other.defaultFollowed);
}

SmartColour& SmartColour::operator=(const SmartColour& other) {
    if (this != &other) assign(other);
    return *this;
}

SmartColour::~SmartColour() {
    // Observers move on to this colour's own source, or keep their value if there is none. This
    // must come before leaving the source: a tint might otherwise lose its last observer and be
    // destroyed before they can join it.
    announceEnd(followed);
    follow(nullptr, nullptr);
}

void SmartColour::assign(const SmartColour& other) {
    const ColourRgba colour = other.value; // a copy, as following the source may change `other`
    setSource(other.followed);
    // Needed for a fixed colour: a null source leaves the old value in place.
    setValue(colour);
}

void SmartColour::setSource(IColourSource* source) {
    if (source == followed) return;
    // Checked before following, so that an exception leaves the colour as it was.
    refuseCircle(source);
    follow(source, defaultFollowed);
    // Observers hear of this if the value differs; a new source with the same colour is not
    // announced.
    if (source) setValue(source->colour());
}

void SmartColour::setFixedValue(ColourRgba colour) {
    // The default source stays registered, so a later reset can return to it.
    follow(nullptr, defaultFollowed);
    setValue(colour);
}

void SmartColour::setDefaultSource(IColourSource* source) {
    refuseCircle(source);
    follow(followed, source);
    if (source) defaultValue = source->colour();
}

void SmartColour::copyDefault(const SmartColour& other) {
    setDefaultSource(other.defaultFollowed);
    // Matters if the other default is a fixed colour, as a null source doesn't bring a value.
    defaultValue = other.defaultValue;
}

void SmartColour::setCurrentAsDefault() {
    follow(followed, followed);
    defaultValue = value;
}

void SmartColour::resetToDefault() {
    // The value already follows the default source, so there is nothing to restore.
    if (followed && followed == defaultFollowed) return;
    // The default source may follow this colour by now.
    const bool usable = defaultFollowed && defaultFollowed != &InvalidColourSource::instance() &&
                        !defaultFollowed->dependsOn(this);
    // If the source can't be used, the colour becomes fixed at the cached default. The default
    // source itself is kept.
    follow(usable ? defaultFollowed : nullptr, defaultFollowed);
    value = followed ? followed->colour() : defaultValue;
    // Announced even if the value is the same, unlike in `setValue`.
    announceChange();
}

bool SmartColour::setFromText(const String& text) {
    // These characters mark a numeric colour; anything else is looked up as a reference.
    if (text.StartsWith(L"#") || text.Contains(L",")) {
        if (const auto colour = quor::colourFromText(text)) {
            setFixedValue(*colour);
            return true;
        }
    } else if (IColourSource* found = findColourSource(text)) {
        setSource(found);
        return true;
    }
    // Takes over the source and value of an unset colour, while the default stays.
    assign(SmartColour());
    return false;
}

SmartColour SmartColour::fromText(const String& text) {
    SmartColour colour;
    colour.setFromText(text);
    return colour;
}

void SmartColour::setSystemColourByName(const String& name) {
    IColourSource* found = ColourGroupSystem::instance().find(name);
    if (!found) return;
    setSource(found);
    setCurrentAsDefault();
}

void SmartColour::setColourFromText(const String& text) {
    if (text.StartsWith(L"#")) {
        // An unreadable number gives the default `ColourRgba` as a fixed colour, whereas an
        // unknown name returns early.
        setFixedValue(quor::colourFromString(text).value_or(ColourRgba{}));
    } else {
        IColourSource* found = ColourGroupStatic::instance().find(text);
        if (!found) return;
        setSource(found);
    }
    setCurrentAsDefault();
}

bool SmartColour::isUnset() const {
    return followed == &InvalidColourSource::instance();
}

bool SmartColour::operator==(const SmartColour& other) const {
    // Sources are compared by identity. A fixed red differs from a colour that follows a red
    // source, even though they look alike.
    if (followed || other.followed) return followed == other.followed;
    return value == other.value;
}

String SmartColour::name() const {
    return followed ? followed->name() : quor::colourToString(value);
}

String SmartColour::reference() const {
    return followed ? followed->reference() : quor::colourToString(value);
}

bool SmartColour::dependsOn(const IColourSource* other) const {
    // Follows the present source, not the default one. That is why `resetToDefault` has to check
    // for a circle again.
    return other == this || (followed && followed->dependsOn(other));
}

void SmartColour::colourChanged(IColourSource* source) {
    // Changes of a source that is merely the default are ignored here; `resetToDefault` asks it
    // for its colour when needed.
    if (source == followed) setValue(source->colour());
}

void SmartColour::sourceReplaced(IColourSource* old, IColourSource* replacement) {
    const auto replaced = [&](IColourSource* present) { return present == old ? replacement : present; };
    // Both answers are needed after `follow` has overwritten the pointers.
    const bool wasFollowed = followed == old;
    const bool wasDefault = defaultFollowed == old;
    follow(replaced(followed), replaced(defaultFollowed));
    // Set before the present value, whose announcement may run code that reads this colour. A null
    // replacement leaves both values as they are.
    if (wasDefault && replacement) defaultValue = replacement->colour();
    if (wasFollowed && replacement) setValue(replacement->colour());
}

// Changes both sources. Starts to observe the new ones first, as a tint is destroyed with its last observer.
void SmartColour::follow(IColourSource* source, IColourSource* defaultSource) {
    // If both sources are the same, the second place is null, so that this colour registers and
    // leaves once. With sources A and B, making A the default too gives A, B before and A, null
    // after: nothing is joined and B is left.
    const std::array before{followed, defaultFollowed == followed ? nullptr : defaultFollowed};
    const std::array after{source, defaultSource == source ? nullptr : defaultSource};
    // Set before leaving the old sources, so that neither pointer refers to a tint that is
    // destroyed by this.
    followed = source;
    defaultFollowed = defaultSource;
    for (IColourSource* joined : after)
        if (joined && joined != before[0] && joined != before[1]) joined->addObserver(this);
    for (IColourSource* left : before)
        if (left && left != after[0] && left != after[1]) left->removeObserver(this);
}

void SmartColour::refuseCircle(const IColourSource* source) const {
    if (source && source->dependsOn(this))
        throw CircularReferenceError(quor::translate("SmartColour: Circular reference detected."));
}

void SmartColour::setValue(ColourRgba colour) {
    if (colour == value) return;
    // Stored before the announcement, because observers read the new colour from here.
    value = colour;
    announceChange();
}

wxColour systemColour(wxSystemColour index) {
    return toWxColour(ColourGroupSystem::instance().at(index)->colour());
}

SmartColour tintColour(IColourSource* first, IColourSource* second, double share) {
    // The tint belongs to its observers: the new colour registers with it, copies do so too, and
    // the last to leave ends its life.
    return SmartColour(new ColourSourceTint(first, second, static_cast<float>(share)));
}

SmartColour windowHighlightTint(double share) {
    const ColourGroupSystem& colours = ColourGroupSystem::instance();
    return tintColour(colours.at(wxSYS_COLOUR_WINDOW), colours.at(wxSYS_COLOUR_HIGHLIGHT), share);
}

wxColour blendSystemColours(wxSystemColour first, wxSystemColour second, double share) {
    const wxColour mixed = mixColours(systemColour(first), systemColour(second), share);
    // Leaves out the alpha of the mixture, so the result is opaque.
    return {mixed.Red(), mixed.Green(), mixed.Blue()};
}

} // namespace qwx
