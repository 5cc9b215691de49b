/*
 * Keeps the values of a gauge in memory in step with its item in the setup. Edits change the
 * members inside a GaugeChangeScope, limit them to the display, and reach the item only if
 * `mayWrite` allows it. Changes of the item come back through `onNodeEvent`, which loads the gauge
 * again. Property rows, the colour controller and the cached input channels are created when they
 * are first needed. After `retire` there is no owner, so methods test `isValid` before they use
 * it, and `model` throws.
 */
#include "gauges/gauge.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "gauges/gauge_colour_controller.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_property_set.h"
#include "gauges/input_name.h"
#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/font_holders.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/gauge_format_text.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/setup_channel.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/pickers/input_channel_property.h"
#include "widgets/properties/property_errors.h"

using quor::String;
using quor::translate;

namespace {

int16_t toCoordinate(int pixels) {
    return quor::NearestInteger{pixels};
}

/// Returns the name of an input's missing channel. Empty if the channel exists, or if none was ever chosen.
String awaitedChannel(const SetupItem& item, uint16_t reference) {
    return findLostChannel(item, reference).value_or(LostChannel()).name;
}

/// True if an input of the item, or of an entry in its list, has lost its channel.
bool waitsForChannel(SetupItem& item) {
    for (const quor::RCPtr<SetupItem>& reference : item.getGroup(TID_REFERENCE)->items())
        if (!awaitedChannel(item, reference->getValueOr<uint16_t>(VID_RID, 0)).empty()) return true;
    // Entries are checked in the same way as the item, so lists inside entries count, too.
    return std::ranges::any_of(item.getGroup(TID_GROUP)->items(),
                               [](const auto& entry) { return waitsForChannel(*entry); });
}

/// Returns a title such as "Visibility Input" or "Warning 1 Source".
String inputTitle(const PropInfo& input) {
    const String& heading = input.category.label;
    // A heading that ends in a digit is needed to tell numbered inputs with equal labels apart.
    // Other headings are left out.
    return !heading.empty() && wxIsdigit(heading.Last()) ? heading + " " + input.label : input.label;
}

} // namespace

Gauge::Gauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : typeCode(typeNumber),
      isOnAllScreens(model.page().number() == PAGE_ALL_SCREENS),
      owner(&model),
      gaugeItem(std::move(item)) {
    // Both the destructor and `retire` undo this, because the item is shared and can outlive the
    // gauge.
    if (gaugeItem) gaugeItem->addListener(this);
}

Gauge::~Gauge() {
    if (gaugeItem) gaugeItem->removeListener(this);
}

// Cuts the gauge off from its model while others may still hold a pointer to it. The property rows
// are expired before they are cleared, because after that they can no longer be reached from here.
void Gauge::retire() {
    if (gaugeItem) gaugeItem->removeListener(this);
    owner = nullptr;
    parentGroup = nullptr;
    if (!propertySet) return;
    for (const FlatProperty& row : propertySet->rows.list().rows()) row.property->expire();
    propertySet->rows.clear();
    // Emitted after the rows are gone, so that listeners find an empty tree.
    if (propertySet->rows.hasTree()) propertySet->rows.tree().rebuilt.emit();
}

GaugeModel& Gauge::model() const {
    if (!owner) throw quor::ObjectExpiredException();
    return *owner;
}

Setup& Gauge::getSetup() const {
    return model().getSetup();
}

const DisplayTypeInfo& Gauge::displayType() const {
    return getSetup().getDisplayType();
}

const GaugeDefaults& Gauge::pageDefaults() const {
    return model().page().defaults();
}

const GaugeType& Gauge::type() const {
    return model().page().gaugeType(typeCode);
}

// ---- Adding and loading

bool Gauge::mayWrite() const {
    return gaugeItem && isValid() && owner->mayWrite();
}

bool Gauge::mayUpgrade() const {
    if (!gaugeItem || !isValid()) return false;
    const Setup& setup = getSetup();
    // Asks the setup directly instead of `GaugeModel::mayWrite`: replaying, a preview and a locked
    // setup each rule out an upgrade.
    return !setup.isReplaying() && setup.getOpenMode() != Setup::OpenMode::Preview &&
           setup.getSetupKind() != Setup::Kind::Locked;
}

void Gauge::addToSetup(const wxRect& rect) {
    const GaugeChangeScope change(*this);
    // While `busy` is set, `notifyParentGeometry` only marks the bounds of the groups as stale.
    const quor::ValueScope adding(busy, true);
    add(rect);
    recalculate();
    // Comes last, so that the stored size includes what `add` and `recalculate` have made of it.
    storeSize();
}

void Gauge::writeIdentity() {
    if (!mayWrite()) return;
    const GaugeChangeScope change(*this);
    gaugeItem->changeValueT<uint16_t>(VID_GAUGE, typeCode);
    gaugeItem->changeString(VID_NAME, gaugeName);
    // Replaces the name just written by the default name, unless the user has named the gauge.
    updateDisplayName();
}

void Gauge::reloadFromItem() {
    if (!gaugeItem || !isValid()) return;
    const GaugeUpdateScope update(getSetup());
    const quor::ValueScope loading(busy, true);
    // Remembered before loading, to find out whether the group has to hear of a new geometry.
    const wxRect before = boundingRect();
    load();
    if (controller) controller->load();
    recalculate();
    // Needs the loaded input and item, because the default name is made from them. It is set in
    // memory only.
    if (!isUserNamed() || gaugeName.empty()) gaugeName = defaultName();
    // `busy` is still set at this point, so the group itself is not updated yet.
    if (boundingRect() != before) notifyParentGeometry();
    invalidate();
}

void Gauge::loadCommon() {
    gaugeName = gaugeItem->getString(VID_NAME);
    loadValues(givenName, x, y, visible);
    // A missing value differs from 0: it means that the gauge has no setting of its own.
    const std::optional<uint8_t> smoothing = gaugeItem->getValueTP<uint8_t>(VID_ENABLE_AA_SHAPE);
    isSmooth = smoothing ? std::optional(*smoothing != 0) : std::nullopt;
    assignSize(storedSize());
}

void Gauge::onNodeEvent(const SetupNodeEvent& event) {
    if (!isValid() || event.getTid() == TID_XREF) return;
    const GaugeUpdateScope update(getSetup());
    reloadFromItem();
    if (event.getTid() != TID_REFERENCE) return;
    // A reference that stays has its channel under another name, or only its limits in other units.
    if (event.has(SetupNodeEvent::Group) || isNamedAfterInput()) updateDisplayName();
}

bool Gauge::setFormat(GaugeFormatText& current, const String& text) {
    if (!isValid() || !current.setText(text)) return false;
    const GaugeChangeScope change(*this);
    // The format in memory has changed already, even if the setup can't be written.
    if (mayWrite()) current.writeToItem(*gaugeItem);
    return true;
}

bool Gauge::setFontKeepingPosition(GaugeFont& current, const GaugeFont& font, SetupItem& holder) {
    if (!isValid() || !font.isValid() || font == current) return false;
    const GaugeChangeScope change(*this);
    if (mayWrite()) font.writeToItem(holder);
    // Moves the gauge against the change of the font's offset: at x = 10, going from offset 5 to
    // offset 2 gives x = 13, and the sum stays 15. This applies only to the gauge's own font
    // holder, and only while the font's name stays the same.
    if (&holder == gaugeItem.get() && font.name == current.name) {
        setPosition(position() + wxPoint(current.offsetX - font.offsetX, current.offsetY - font.offsetY));
        storePositionIfChanged();
    }
    // Must come after the move, which still needs the old offsets.
    current = font;
    return true;
}

// ---- Names

String Gauge::inputText() const {
    return inputDisplayName(gaugeItem, inputRef);
}

bool Gauge::isNamedAfterInput() const {
    // Recognizes a name that `defaultName` has built from an input, by the title of the type and
    // the colon after it.
    return gaugeItem->getString(VID_NAME).StartsWith(type().title() + ": ");
}

// Prefers the name of the input. Without an input, a stored name is kept only if it wasn't built
// from an input itself; otherwise the name of a removed input would live on.
String Gauge::defaultName() const {
    const String input = inputText();
    if (!input.empty()) return type().title() + ": " + input;
    const String stored = gaugeItem->getString(VID_NAME);
    return stored.empty() || isNamedAfterInput() ? type().title() : stored;
}

void Gauge::setName(const String& text) {
    if (!gaugeItem || !isValid()) return;
    const String newName = text.empty() ? defaultName() : text;
    if (newName.empty()) throw quor::PropertyError(translate("Name may not be empty."));
    // Both have to match, because the name in memory can differ from the stored one, for example
    // after `makeUniqueName` or `reloadFromItem`.
    if (newName == gaugeName && newName == gaugeItem->getString(VID_NAME)) return;
    const GaugeChangeScope change(*this);
    gaugeName = newName;
    if (mayWrite()) gaugeItem->changeString(VID_NAME, gaugeName);
}

void Gauge::updateDisplayName() {
    // The empty text makes `setName` choose the default name.
    if (!isUserNamed() || gaugeName.empty()) setName({});
}

void Gauge::makeUniqueName(const String& base) {
    // Changes only the name in memory; `writeIdentity` stores it.
    gaugeName = model().reserveName(base);
}

// ---- Geometry

bool Gauge::setPosition(wxPoint newPosition) {
    if (newPosition == position()) return false;
    x.assign(toCoordinate(newPosition.x));
    y.assign(toCoordinate(newPosition.y));
    return true;
}

bool Gauge::setSize(wxSize newSize) {
    if (newSize == size()) return false;
    assignSize(newSize);
    return true;
}

bool Gauge::setGeometry(const wxRect& rect) {
    const bool hasMoved = setPosition(rect.GetPosition());
    // `setSize` stands first, because it would be skipped after a true `hasMoved`.
    return setSize(rect.GetSize()) || hasMoved;
}

void Gauge::assignSize(wxSize newSize) {
    width.assign(toCoordinate(newSize.x));
    height.assign(toCoordinate(newSize.y));
}

// Limits the left edge as drawn, which is the position plus the anchor's offset. With a width of
// 100 on a display of 800, the edge may lie between 0 and 700; at an offset of -50, a wanted x of
// 10 becomes 50. In a direction where the gauge is larger than the display, the wanted position
// stays, because `std::clamp` needs a lower bound that doesn't exceed the upper one.
wxPoint Gauge::constrainToDisplay(wxPoint wanted, wxSize wantedSize) const {
    const int roomX = static_cast<int>(displayType().width) - wantedSize.x;
    const int roomY = static_cast<int>(displayType().height) - wantedSize.y;
    const int offset = anchorOffsetX(wantedSize.x);
    return {roomX < 0 ? wanted.x : std::clamp(wanted.x + offset, 0, roomX) - offset,
            roomY < 0 ? wanted.y : std::clamp(wanted.y, 0, roomY)};
}

wxSize Gauge::clampSizeToDisplay(wxSize wanted) const {
    return {std::min<int>(displayType().width, std::max(1, wanted.x)),
            std::min<int>(displayType().height, std::max(1, wanted.y))};
}

wxPoint Gauge::constrainMove(wxPoint delta) const {
    // Returns only the part of the move for which there is room: with 5 pixels left on the right,
    // a move by 20 becomes 5.
    return isValid() ? constrainToDisplay(position() + delta, size()) - position() : wxPoint();
}

void Gauge::moveBy(wxPoint delta) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    setPosition(position() + constrainMove(delta));
    applyPositionLimits();
}

// Finds the size that the gauge's shape allows for a wanted rectangle. A dragged side edge lets
// the width lead, and a top or bottom edge the height. At a corner, both are tried and the wider
// result is taken.
wxRect Gauge::shapedRect(const wxRect& wanted, GaugeEdges dragged) const {
    using enum GaugeEdge;
    const bool isAcross = dragged.has(Left | Right), isAlong = dragged.has(Top | Bottom);
    const bool isCorner = isAcross && isAlong;
    const wxSize wide = shapedSize(wanted.GetSize(), wxHORIZONTAL);
    const wxSize high = shapedSize(wanted.GetSize(), wxVERTICAL);
    wxSize fitting = isCorner   ? (wide.x > high.x ? wide : high)
                     : isAcross ? wide
                     : isAlong  ? high
                                : shapedSize(wanted.GetSize(), wxBOTH);
    if (!getSetup().isBatch()) {
        wxSize room(displayType().width, displayType().height);
        if (isCorner) { // the opposite corner stays
            // `GetRight` is the last pixel inside, so 1 is added: x = 20 and a width of 30 give
            // 49, and thus room for 50 pixels up to the left border of the display.
            room.x = dragged.has(Left) ? wanted.GetRight() + 1 : room.x - wanted.x;
            room.y = dragged.has(Top) ? wanted.GetBottom() + 1 : room.y - wanted.y;
        }
        // Leaves room for at least one pixel, even if the fixed corner lies outside the display.
        room = clampSizeToDisplay(room);
        if (fitting.x > room.x) fitting = shapedSize({room.x, fitting.y}, wxHORIZONTAL);
        // Starts from the result of the line above, so a size already reduced for its width is
        // reduced again if it is still too high.
        if (fitting.y > room.y) fitting = shapedSize({fitting.x, room.y}, wxVERTICAL);
    }
    // What the shape doesn't use is taken off at the dragged edge. If the left edge is dragged to
    // a width of 100 and only 80 fit, x grows by 20 and the right edge stays.
    const wxSize spare = wanted.GetSize() - fitting;
    return {wanted.GetPosition() + wxPoint(dragged.has(Left) ? spare.x : 0, dragged.has(Top) ? spare.y : 0),
            fitting};
}

void Gauge::setRect(const wxRect& rect, GaugeEdges dragged) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    const wxRect wanted = isResizable() ? shapedRect(rect, dragged) : rect;
    // The rectangle is meant as drawn, whereas the stored position is without the anchor's offset.
    setPosition({wanted.x - anchorOffsetX(wanted.width), wanted.y});
    if (isResizable()) {
        assignSize(wanted.GetSize());
        // Runs between setting the size and limiting it, so that the limits apply to the
        // recalculated size.
        recalculate();
        applySizeLimits();
    }
    // Follows the size, because the room for the position depends on it.
    applyPositionLimits();
}

void Gauge::setLength(wxSize newSize, GaugeEdge edge) {
    // Starts at the drawn origin, because `setRect` subtracts the anchor's offset again.
    if (isValid() && isResizable()) setRect({drawOrigin(), newSize}, edge);
}

void Gauge::applyPositionLimits() {
    // In a batch, the position is stored without being limited to the display.
    if (!getSetup().isBatch()) setPosition(constrainToDisplay(position(), size()));
    storePositionIfChanged();
    notifyParentGeometry();
}

void Gauge::applySizeLimits() {
    if (!getSetup().isBatch()) assignSize(clampSizeToDisplay(size()));
    storeSizeIfChanged();
    notifyParentGeometry();
}

void Gauge::takeSize(wxSize newSize) {
    // The new size counts in memory even if nothing may be written. In that case the position
    // isn't limited either.
    if (!setSize(newSize) || !mayWrite()) return;
    const GaugeChangeScope change(*this);
    storeSizeIfChanged();
    applyPositionLimits();
}

void Gauge::notifyParentGeometry() {
    if (!parentGroup) return;
    // While gauges are being loaded, their groups are updated only once, after the last one.
    if (busy)
        owner->hasStaleBounds = true;
    else
        parentGroup->onMemberMoved();
}

bool Gauge::storePositionIfChanged() {
    if (!mayWrite()) return false;
    const wxPoint stored(gaugeItem->getValueOr<int16_t>(VID_POSX, 0),
                         gaugeItem->getValueOr<int16_t>(VID_POSY, 0));
    // Compares with the item and not with an earlier value in memory, so a gauge that ends up
    // where it was stored causes no write. Missing coordinates count as 0.
    if (stored == position()) return false;
    writeValues(x, y);
    return true;
}

wxSize Gauge::storedSize() const {
    const auto read = [this](uint16_t vid, int fallback) -> int {
        return gaugeItem->getValueOr<uint16_t>(vid, static_cast<uint16_t>(fallback));
    };
    switch (sizeValues()) {
        case SizeValues::WidthAndHeight:
            return {read(VID_SIZEX, defaultSize().x), read(VID_SIZEY, defaultSize().y)};
        case SizeValues::Height:
            // The item holds only the height, so the width is the one in memory.
            return {width.value(), read(VID_SIZE, defaultSize().y)};
        case SizeValues::None:
            break;
    }
    // Without a stored size, the current one is returned, so `storeSizeIfChanged` finds no
    // difference.
    return size();
}

bool Gauge::storeSizeIfChanged() {
    if (!mayWrite() || storedSize() == size()) return false;
    storeSize();
    return true;
}

void Gauge::storeSize() {
    if (sizeValues() == SizeValues::WidthAndHeight) writeValues(width, height);
    // A height stored alone has its own value id, the same one that `storedSize` reads.
    if (sizeValues() == SizeValues::Height)
        writeValues(VidProperty<VID_SIZE, int16_t, uint16_t>(height.value()));
}

wxRect unionRect(std::span<const std::shared_ptr<Gauge>> gauges) {
    wxRect all;
    // `Union` ignores an empty rectangle, so the initial one at 0, 0 doesn't stretch the result.
    // Without gauges, the result is empty.
    for (const auto& gauge : gauges) all.Union(gauge->boundingRect());
    return all;
}

// ---- Inputs

SetupChannel* Gauge::inputChannel(uint16_t reference) const {
    if (!gaugeItem || !isValid()) return nullptr;
    // `std::exchange` keeps the new count and returns the old one, so the first query after a
    // change of the setup empties the whole cache.
    if (const uint64_t now = getSetup().getChangeCount(); std::exchange(inputCacheStamp, now) != now)
        inputCache.clear();
    // An empty entry is always looked up again: undo can bring back a channel without a new change count.
    quor::GuardedPtr<SetupChannel>& channel = inputCache[reference];
    if (!channel) channel = InputModifierChain(gaugeItem, reference).sourceChannel();
    return channel.get();
}

bool Gauge::namesInput(uint16_t reference) const {
    // An input whose channel is lost counts, too, because the item still knows the channel's name.
    return hasInput(reference) || (gaugeItem && isValid() && findLostChannel(*gaugeItem, reference));
}

void Gauge::setInput(uint16_t reference, Channel* channel) {
    if (!mayWrite()) return;
    const bool isSame = inputChannel(reference) == channel;
    // Clearing an input that has lost its channel must go on, although there was no channel before
    // either: the remembered channel has yet to be removed.
    if (isSame && (channel || !findLostChannel(*gaugeItem, reference))) return;
    const GaugeChangeScope change(*this);
    // Has to be determined before the source is set, because afterwards the item has the
    // reference.
    const bool isNew = channel && !gaugeItem->hasReference(reference);
    InputModifierChain(gaugeItem, reference).setSource(channel ? channel->item() : nullptr);
    if (isNew && reference >= RID_WARNING_1_SOURCE && reference <= RID_WARNING_4_SOURCE)
        colourController().beginWarning(reference - RID_WARNING_1_SOURCE);
}

void Gauge::setInputChannel(Channel* channel) {
    if (!mayWrite()) return;
    const GaugeChangeScope change(*this);
    setInput(inputRef, channel);
    // Follows the input, whose text is part of the default name.
    updateDisplayName();
}

// ---- Drawing

void Gauge::invalidate() {
    if (isValid()) owner->gaugeChanged(*this);
}

void Gauge::setAntiAliasing(std::optional<bool> isEnabled) {
    if (!mayWrite() || isEnabled == isSmooth) return;
    const SetupUndoScope step(getSetup(), translate("Change Gauge AA Setting"));
    isSmooth = isEnabled;
    // There are three states: on and off are stored as a value, and no setting is stored by
    // deleting it, which `loadCommon` reads back as an empty optional.
    if (isEnabled)
        gaugeItem->insertValueT<uint8_t>(VID_ENABLE_AA_SHAPE, *isEnabled);
    else
        gaugeItem->deleteValue(VID_ENABLE_AA_SHAPE);
}

bool Gauge::hasColourController() const {
    return displayType().colourController.canBeAvailable();
}

GaugeColourController& Gauge::colourController() {
    // Created on first use. `controlledColour` and `isAnimated` don't create one, so a gauge
    // without a controller has no controlled colour and isn't animated.
    if (!controller) controller = std::make_unique<GaugeColourController>(*this);
    return *controller;
}

std::optional<quor::ColourRgba> Gauge::controlledColour(double start, double end, uint8_t alpha) {
    if (!controller || !isValid() || !hasColourController()) return std::nullopt;
    return controller->colour({start, end}, alpha, GaugeColourController::Clock::now());
}

bool Gauge::isAnimated() const {
    return controller && controller->isFlashing();
}

// ---- Properties

void Gauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    rows.addPosition();
}

// Returns the rows, and builds them first if they are outdated. The set itself stays the same
// object during a rebuild, so references to it remain valid until `dropProperties`.
Properties& Gauge::properties() {
    // Without an owner, the set gets no setup, because `getSetup` would throw.
    if (!propertySet) propertySet = std::make_unique<PropertySet>(owner ? &getSetup() : nullptr);
    Properties& set = propertySet->rows;
    // The flag is cleared before the rows are built, so a call from within `defineProperties`
    // doesn't start another rebuild.
    if (!std::exchange(propertySet->isOutdated, false)) return set;
    set.clear();
    if (gaugeItem && isValid()) {
        GaugeProperties rows(*this, set);
        defineProperties(rows);
        propertySet->unitFollowers = rows.unitFollowers();
    }
    if (set.hasTree()) {
        // The tree is notified only after all rows are defined.
        set.tree().notifyChanged();
        set.tree().rebuilt.emit();
    }
    return set;
}

void Gauge::dropProperties() {
    propertySet.reset();
}

// Walks up through the enclosing groups and skips gauges whose properties haven't been asked for.
void Gauge::queuePropertyRebuild() {
    // The groups around the gauge show its properties, too.
    for (Gauge* gauge = this; gauge && gauge->isValid(); gauge = gauge->parentGroup)
        if (gauge->propertySet) owner->queueGaugeRefresh(*gauge, GaugeModel::RefreshProperties);
}

void Gauge::outdateProperties() {
    // Only sets a mark; the rows are rebuilt by the next call of `properties`.
    if (propertySet) propertySet->isOutdated = true;
}

void Gauge::refreshProperties() {
    if (!propertySet) return;
    // Outdated rows are defined anew, while the others only refresh what they show.
    if (propertySet->isOutdated)
        properties();
    else
        propertySet->rows.refresh();
}

// ---- Checks

void Gauge::validate(SetupCheckModel& checks) {
    if (!gaugeItem || !isValid()) return;
    for (const String& font : missingFontsOf(getSetup(), fontHoldersOfGauge(gaugeItem.get())))
        reportError(checks, translate("The vector font '%0' is missing").arg(font));
    // The rows are needed only for a lost channel, because they supply the title of the input for
    // the message.
    if (waitsForChannel(*gaugeItem)) {
        const bool isShown = hasProperties();
        for (const FlatProperty& row : properties().list().rows())
            if (const auto* const input =
                    dynamic_cast<const quor::TypedProperty<InputChannel>*>(row.property.get()))
                if (const std::optional<LostChannel> lost = input->getValue().lost)
                    reportWarning(checks, inputTitle(*row.info) + ": " + lostChannelText(lost));
        // Removes the rows again if they were built just for this check, and leaves those that
        // existed before.
        if (!isShown) dropProperties();
    }
    if (hasColourController())
        for (const String& text : findIdleWarnings(*gaugeItem)) reportWarning(checks, text);
    const wxPoint inside = constrainToDisplay(position(), size());
    if (inside == position()) return;
    if (mayWrite()) {
        const SetupUndoScope step(getSetup(), SetupUndoScope::Mode::Amend);
        const GaugeChangeScope change(*this);
        // `applyPositionLimits` leaves the position alone in a batch, so the steps are done here
        // one by one.
        setPosition(inside);
        storePositionIfChanged();
        notifyParentGeometry();
    }
    reportInfo(checks, translate("Position constrained to fit gauge inside the display area"));
}

void Gauge::validateInput(SetupCheckModel& checks) const {
    // A lost channel isn't called missing here, because `validate` looks for lost channels itself.
    if (!mainInputChannel() && awaitedChannel(*gaugeItem, mainInput()).empty())
        reportWarning(checks, translate("Missing input"));
}

// The gauge must have a main input channel when this is called.
void Gauge::reportTimeInput(SetupCheckModel& checks, const String& text) const {
    const quor::RCPtr<SetupItem> sensor = mainInputChannel()->sensorItem();
    const String advice = translate(
        "  For lap timing channels, using an intermediate channel will convert the time to seconds.");
    // The advice is added only if the channel comes from a lap time sensor; a channel without a
    // sensor item gets the plain text.
    checks.addError(sensor && sensor->getTid() == TID_LAP_TIME_SSR ? text + advice : text, gaugeItem, false);
}

// Puts the page and the gauge in front, as in "Page 1: Speed: Missing input", so that a message
// can be understood in a list for the whole setup.
String Gauge::messageText(const String& text) const {
    return model().page().displayName() + ": " + gaugeName + ": " + text;
}

void Gauge::reportInfo(SetupCheckModel& checks, const String& text) const {
    checks.addInfo(messageText(text), gaugeItem);
}

void Gauge::reportWarning(SetupCheckModel& checks, const String& text) const {
    checks.addWarning(messageText(text), gaugeItem, false);
}

void Gauge::reportError(SetupCheckModel& checks, const String& text) const {
    checks.addError(messageText(text), gaugeItem, false);
}
