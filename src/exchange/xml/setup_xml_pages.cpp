/*
 * Writes the display's pages with their events, gauges and properties to an archive, and reads
 * them back into a setup. Most functions serve both directions and branch on archive.isLoading().
 * Reading a page has two phases: exchangeObject and readGauges build the items and queue property
 * values with a memento of their place, then applyPendingProperties sets the queued values. A
 * page's own values are applied before its events and gauges are read, and the gauges' values
 * after the gauges exist. Applying runs in passes until the lists of properties stop changing,
 * because one value can add or remove other properties.
 */
#include <algorithm>
#include <utility>

#include "exchange/xml/setup_xml_serializer.h"
#include "features/events/event_effects.h"
#include "features/events/keypad_events.h"
#include "framework/base/characters.h"
#include "framework/base/numbers.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive.h"
#include "gauges/gauge.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/types/gauge_types.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/gauge_kinds.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/property_error_scope.h"

using quor::ArchiveScope;
using quor::ArchiveSection;
using quor::String;
using quor::translate;

namespace {

/// Properties are applied repeatedly, as a value may add or remove other properties.
constexpr int mostPropertyPasses = 1001;

// Holds the property itself and not its row, so that a list taken before values were set can still
// be asked afterwards whether a property has expired.
struct ExportedProperty {
    std::string element;
    quor::RCPtr<quor::Property> property;
};

// Prefixes are tried in the given order on what the previous one left, so more than one can go:
// "gauge/item_3" becomes "item_3", then "3", and finally "_3", as an XML name can't begin with a
// digit. An empty name gives "_".
std::string propertyElementName(const PropInfo& info) {
    std::string name = (info.name.empty() ? info.label : info.name).toUtf8();
    for (const std::string_view prefix : {"gauge/", "screen/", "Graph/", "Shape/", "Warning/", "item_"})
        if (name.starts_with(prefix)) name.erase(0, prefix.size());
    // Works on the bytes of the UTF-8 text, so a letter outside ASCII turns into one underscore
    // per byte.
    for (char& sign : name)
        if (!quor::isAsciiLetter(sign) && !quor::isDigit(sign)) sign = '_';
    return name.empty() || !quor::isAsciiLetter(name.front()) ? '_' + name : name;
}

// Accepts null and then returns an empty list, which is how an object that has gone since its
// values were queued is passed over. The result is a snapshot in row order; setting a value can
// make it outdated.
std::vector<ExportedProperty> exportedProperties(Properties* set) {
    std::vector<ExportedProperty> exported;
    for (int row = 0; set && row < set->list().rowCount(); ++row) {
        const auto& [info, property] = set->list().rowAt(set->list().index(row, 0));
        // Tags are exported although they have no setter.
        if (!(info->options & PropInfo::excludeFromExport) &&
            (property->isEditable() || info->name == "screen/tags"))
            exported.push_back({propertyElementName(*info), property});
    }
    return exported;
}

// Returns 0 if the item has no type, so exchangeObject can ask this of the item of a page as well.
uint16_t gaugeTypeOf(const SetupItem& item) {
    return item.getValueOr<uint16_t>(VID_GAUGE, 0);
}

/// The property that horizontal and vertical bars share. Files have a name of it for each of the two.
constexpr std::string_view filledFromCentre = "fillBarFromCenter";

// Writing picks the direction from the gauge: GAUGE_VS_BAR gives "fillBarFromCenterVertical", and
// other types with this property give "fillBarFromCenterHorizontal".
std::string writtenName(const SetupItem& item, const std::string& element) {
    if (element != filledFromCentre) return element;
    return element + (gaugeTypeOf(item) == GAUGE_VS_BAR ? "Vertical" : "Horizontal");
}

// Reading takes whichever direction the file has, without regard to the gauge's type, with
// "Horizontal" first. If neither is there, the bare name is looked up.
std::string nameInFile(const quor::ArchiveMemento& place, const std::string& element) {
    if (element == filledFromCentre)
        for (const char* const direction : {"Horizontal", "Vertical"})
            if (place.hasElement(element + direction)) return element + direction;
    return element;
}

/// True if gauges of this type have properties. Gauges that the display doesn't draw have none.
bool hasGaugeProperties(const ScreenPage& page, uint16_t type) {
    return page.number() != PAGE_ALL_SCREENS && gaugeType(type).make;
}

// The function is called long after it was made, when queued values are applied. It holds the
// gauge weakly, so it doesn't keep a deleted gauge alive, and returns null for one that is gone or
// no longer valid.
std::function<Properties*()> propertiesOf(Gauge& gauge) {
    return [weak = gauge.weak_from_this()]() -> Properties* {
        const std::shared_ptr<Gauge> alive = weak.lock();
        return alive && alive->isValid() ? &alive->properties() : nullptr;
    };
}

constexpr std::string_view outlineWords[] = {"left", "top", "width", "height"};

bool isOutlineWord(std::string_view name) {
    return std::ranges::find(outlineWords, name) != std::end(outlineWords);
}

/// Returns the name of a page, or of a gauge with its page, for messages.
String objectName(const SetupItem& item) {
    // Anything that isn't a gauge is taken for a page. A gauge must still have its parent here, as
    // the name of the page comes from it.
    if (item.getTid() != TID_GAUGE) return pageDisplayName(item);
    return pageDisplayName(*item.getParent()) + ", " + gaugeTypeName(gaugeTypeOf(item));
}

/// Returns the parts of a gauge that its StoredRest leaves out.
LeftOut notInGauges(uint16_t type) {
    // This matters for writing only. On loading, exchangeObject doesn't look at its LeftOut, and
    // readPlainGauge passes none.
    LeftOut leftOut{{VID_UUID_STR}, {TID_XREF}};
    // The program made from LED rules is left out, as each save makes it again.
    if (type == GAUGE_RULE_LED || type == GAUGE_ONSCREEN_LED) leftOut.tids.push_back(TID_GROUP);
    return leftOut;
}

} // namespace

// ---- Pages

void SetupXmlSerializer::writePages() {
    const ArchiveScope section("pages", archive);
    const Screen& screen = setup.part<Screen>();
    std::vector<uint16_t> ids = screen.pageIds();
    // The page for all screens is put in front of the listed ones. As readPages follows the order
    // of the file, it is also read first.
    ids.insert(ids.begin(), PAGE_ALL_SCREENS);
    for (uint16_t id : ids) {
        if (!screen.page(id)) continue;
        const ArchiveScope element("page", archive);
        archive.serializeAttribute("id", id);
        exchangePage(*screen.page(id));
    }
}

void SetupXmlSerializer::readPages() {
    const ArchiveScope section("pages", archive);
    // Without a "pages" section the pages of the setup stay as they are.
    if (!section) return;
    // Keeps the list of channels while the pages are read, as each gauge searches it.
    const auto inputs = setup.part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::Numeric);
    // A page with a bad, unknown or repeated ID costs only that element, and reading goes on with
    // the next. The test with isFirst matters because exchangePage clears the gauges of a page, so
    // a second element for it would discard what the first one brought.
    for (ArchiveSection element("page", archive); element.next();) {
        String text;
        archive.serializeAttribute("id", text);
        const auto id = quor::parseNumber<uint16_t>(text.toUtf8());
        ScreenPage* const page = id ? setup.part<Screen>().page(*id) : nullptr;
        if (!id)
            warn(translate("Invalid page ID"));
        else if (!page)
            warn(translate("The display has no page %0.").arg(*id));
        else if (isFirst(page->item(), page->displayName()))
            exchangePage(*page);
    }
}

void SetupXmlSerializer::exchangePage(ScreenPage& page) {
    // Gauges and keypad events are left out of the rest, as they are written by their own
    // functions below. The guarded pointer gives null for a deleted page, which exportedProperties
    // accepts.
    exchangeObject(page.item(), {{VID_LOCAL_FILENAME}, {TID_GAUGE, TID_KEYPAD_EVENT}},
                   [guarded = quor::GuardedPtr<ScreenPage>(&page)] {
                       return guarded ? &guarded->properties() : nullptr;
                   });
    if (!archive.isLoading()) {
        exchangeKeypadEvents(page.item());
        exchangeEvents(page.item());
        return writeGauges(page);
    }
    // On loading, exchangeObject has only queued the values of the page. They are applied now,
    // which also empties the queue, so that the call at the end deals with the gauges alone.
    applyPendingProperties();
    readAt(page.displayName(), [&] {
        // This step is ended by hand before the gauges are cleared, so that events and gauges
        // don't share one step.
        SetupUndoScope events(setup, translate("Import Setup"));
        exchangeKeypadEvents(page.item());
        exchangeEvents(page.item());
        events.end();
        // A file without a "gauges" element keeps the existing gauges. The page for all screens
        // isn't cleared either; readPlainGauge matches its gauges with those in the file instead.
        if (page.number() != PAGE_ALL_SCREENS && archive.hasElement("gauges")) page.gaugeModel().clear();
        // The list belongs to one page: readPlainGauge uses its size to count back from the end of
        // that page's items.
        readPlainGauges.clear();
        // The step is a member rather than a local, as readGauges closes and reopens it on long
        // pages. It must be closed before the values are applied, since those open steps of their
        // own.
        pageStep.emplace(setup, translate("Import Setup"));
        readGauges(page, nullptr, 0);
        pageStep.reset();
    });
    applyPendingProperties();
}

void SetupXmlSerializer::exchangeKeypadEvents(const Item& page) {
    // Pairs the names in the file with the values of the item. The number of the screen to open is
    // kept in VID_COUNT, where tellUnknownEffect looks for it.
    static constexpr Word words[] = {
        {"key_id", VID_KEY_ID},     {"event_type", VID_EVENT_TYPE}, {"key_type", VID_IDNUM},
        {"priority", VID_PRIORITY}, {"screen", VID_COUNT},
    };
    exchangeItems("keypad_event", *page, TID_KEYPAD_EVENT, [this](const Item& event) {
        exchangeWords(archive, *event, words);
        exchangeChannelName("output", event, RID_CHANNEL);
        // Has to follow exchangeWords, which fills in the type and screen that are checked.
        if (archive.isLoading()) tellUnknownEffect(*event);
        exchangeRest(event);
    });
}

// Only warns. The event is kept with the values from the file, even if the display can't act on
// them.
void SetupXmlSerializer::tellUnknownEffect(const SetupItem& event) {
    const String page = pageDisplayName(*event.getParent());
    const auto effect = event.getValueOr<EventEffectCode>(VID_EVENT_TYPE, EventEffectCode::None);
    // DecrementMinute is the highest known code. None is tested apart, so it is accepted even
    // where its code lies above that. The plus sign turns the byte into an int, so that the
    // message shows a number and not a character.
    if (effect > EventEffectCode::DecrementMinute && effect != EventEffectCode::None)
        warn(translate("%0: an event has the unknown type '%1'.").arg(page).arg(+uint8_t(effect)));
    const auto screen = event.getValueOr<uint16_t>(VID_COUNT, 0);
    constexpr uint16_t noScreen = 0xFFFF;
    if (effect == EventEffectCode::OpenScreen && screen != noScreen && !getPageItem(setup, screen))
        warn(translate("%0: an event opens the screen '%1', which the display doesn't have.")
                 .arg(page)
                 .arg(screen));
}

// Events are stored among the gauges of the page with the type GAUGE_EVENT. On loading, an event
// with the same name and key as a known one is merged into it, so importing a file twice doesn't
// double the events.
void SetupXmlSerializer::exchangeEvents(const Item& page) {
    static constexpr Word words[] = {{"name", VID_NAME}, {"rate", VID_REL_RATE}, {"key_id", VID_KEY_ID}};
    const ArchiveScope list("events", archive);
    if (!list) return;
    std::vector<Item> events = page->getGroup(TID_GAUGE)->items();
    std::erase_if(events, [](const Item& gauge) { return gaugeTypeOf(*gauge) != GAUGE_EVENT; });
    ArchiveSection element("event", archive);
    // When writing, the index is tested before next(), so no element is begun after the last
    // event. When reading, the file alone decides how many there are.
    for (size_t index = 0; (archive.isLoading() || index < events.size()) && element.next(); ++index) {
        // The new item is needed before it is known whether the event exists already, because its
        // name and key are read into an item. It is removed again if a twin turns up.
        const Item event = archive.isLoading() ? page->appendItem(TID_GAUGE) : events[index];
        if (archive.isLoading()) event->insertValueT<uint16_t>(VID_GAUGE, GAUGE_EVENT);
        exchangeWords(archive, *event, words);
        if (archive.isLoading()) {
            const auto twin = std::ranges::find_if(events, [&](const Item& other) {
                return other->getString(VID_NAME) == event->getString(VID_NAME) &&
                       other->getInteger(VID_KEY_ID) == event->getInteger(VID_KEY_ID);
            });
            if (twin != events.end()) {
                event->remove();
                if (isFirst(*twin, (*twin)->getString(VID_NAME))) exchangeRest(*twin);
                continue;
            }
            // Adding the new event to the list lets a later element of the same file find it as
            // its twin.
            events.push_back(event);
            itemsRead.emplace(event.get(), event);
        }
        exchangeChannelName("source", event, RID_INPUT);
        exchangeRest(event);
    }
}

// ---- Gauges

void SetupXmlSerializer::writeGauges(ScreenPage& page) {
    const ArchiveScope list("gauges", archive);
    for (uint32_t index = 0; index < page.item()->itemCount(TID_GAUGE); ++index) {
        const Item item = page.item()->itemAt(TID_GAUGE, index);
        const uint16_t type = gaugeTypeOf(*item);
        // Events have been written by exchangeEvents and would otherwise appear twice.
        if (type == GAUGE_EVENT || type == GAUGE_SENSOR_SUPPLY) continue;
        const auto gauge = page.gaugeModel().findGaugeByItem(*item);
        // The page's items include the members of groups. Those are written inside their group by
        // writeGauge, so they are recognised here by a parent that has an item.
        if (gauge && gauge->parent() && gauge->parent()->item()) continue; // its group has written it already
        writeGauge(item, hasGaugeProperties(page, type) ? gauge.get() : nullptr);
    }
}

void SetupXmlSerializer::writeGauge(const Item& item, Gauge* gauge) {
    steps.next();
    const ArchiveScope element("gauge", archive);
    const uint16_t code = gaugeTypeOf(*item);
    std::string type = gaugeTypeName(code);
    // The name is used only if it leads back to the same code. If a type 57 had a name that stood
    // for another type, "57" would be written, and readGauges accepts such a number.
    if (gaugeTypeFromName(type) != code) type = std::to_string(code);
    archive.serializeAttribute("type", type);
    // Without a gauge object there are no properties, so name, rate and the automatic flag are
    // written as words of their own. readPlainGauge reads the same three.
    if (!gauge) {
        exchangeWords(archive, *item,
                      {{{"name", VID_NAME}, {"rate", VID_REL_RATE}, {"automatic", VID_AUTO}}});
        exchangeInputs(item, false);
        exchangeRest(item, notInGauges(code));
        return;
    }
    exchangeInputs(item, true);
    // Members are nested in a "gauges" list inside the group, and groups within groups follow by
    // recursion. A member whose type can't be made is written in the plain form.
    if (const GaugeGroup* const group = gauge->asGroup()) {
        const ArchiveScope list("gauges", archive);
        for (const auto& member : group->children())
            writeGauge(member->item(), member->type().make ? member.get() : nullptr);
    }
    LeftOut leftOut = notInGauges(code);
    // A default page has only a text with its number, which needs neither a name nor a direction.
    if (static_cast<ScreenPage&>(gauge->model().page()).isDefaultPage())
        leftOut.vids.insert(leftOut.vids.end(), {VID_NAME, VID_DIRECTION});
    // Must be asked before exchangeObject, which fetches the properties and may thereby create
    // them. Those that were there before stay; the others are dropped again, so that writing a
    // large setup doesn't pile them up.
    const bool isShown = gauge->hasProperties();
    exchangeObject(item, leftOut, propertiesOf(*gauge));
    if (!isShown) gauge->dropProperties();
}

// Called with a null group and depth 0 for the page itself, and then once per group with its
// members one level deeper. Values are only queued here, not set.
void SetupXmlSerializer::readGauges(ScreenPage& page, GaugeGroup* group, int depth) {
    const ArchiveScope list("gauges", archive);
    if (!list) return;
    // Tested after the list was found, so a group at the deepest level that has no list of its own
    // doesn't fail. Unlike an unknown type, this isn't skipped with a warning but thrown.
    if (depth > GaugeModel::deepestNesting)
        throw quor::Exception(translate("Gauges are grouped too deeply."));
    for (ArchiveSection element("gauge", archive); element.next();) {
        // Long pages are split into several undo steps. This happens only between gauges at the
        // top level, so a group and its members aren't divided.
        if (!group && element.count() % itemsInStep == 0) {
            pageStep.reset();
            pageStep.emplace(setup, translate("Import Setup"));
        }
        steps.next();
        std::string name;
        archive.serializeAttribute("type", name);
        // The type may be a number or a name, matching what writeGauge produces. Zero stands for
        // no type, and such an element is skipped with its members.
        const uint16_t type = quor::parseNumber<uint16_t>(name).value_or(gaugeTypeFromName(name));
        if (type == 0) {
            warn(translate("%0: '%1' is no type of gauge.").arg(page.displayName()).arg(String(name)));
            continue;
        }
        // The outline of 30 by 30 is provisional; "left", "top", "width" and "height" replace it
        // when the values are applied. If no gauge results, the element is read as a plain item of
        // the page.
        const auto gauge = hasGaugeProperties(page, type)
                               ? page.gaugeModel().createGauge(type, {0, 0, 30, 30}, group)
                               : nullptr;
        if (!gauge) {
            readPlainGauge(page.item(), type);
            continue;
        }
        // Filtered inputs are read first, as the gauge's properties need their channels.
        exchangeInputs(gauge->item(), true);
        // Members come before the group's own exchangeObject, so their values are ahead of the
        // group's in the queue and are set first in a pass.
        if (gauge->asGroup()) readGauges(page, gauge->asGroup(), depth + 1);
        exchangeObject(gauge->item(), {}, propertiesOf(*gauge));
    }
}

// Reads a gauge without properties. Uses the gauge of that type and name if the new setup already has one.
void SetupXmlSerializer::readPlainGauge(const Item& page, uint16_t type) {
    const SetupUndoScope step(setup, translate("Import Setup"));
    String name;
    // Looks at the name ahead of time through a memento, as it is needed to choose the item.
    // exchangeWords reads it again once the item is known.
    archive.createMemento()->serializeElement("name", name);
    // The gauges that were read before are at the end of the page's list.
    const size_t unread =
        page->itemCount(TID_GAUGE) - std::min<size_t>(readPlainGauges.size(), page->itemCount(TID_GAUGE));
    Item gauge;
    // With 10 items on the page and 3 already read, only the first 7 are candidates. The
    // subtraction above is capped, so it can't go below zero. The search in readPlainGauges still
    // excludes an item that was read but stands further forward; thus two gauges of equal type and
    // name take two different items.
    for (uint32_t index = 0; index < unread && !gauge; ++index)
        if (const Item known = page->itemAt(TID_GAUGE, index);
            gaugeTypeOf(*known) == type && known->getString(VID_NAME) == name &&
            std::ranges::find(readPlainGauges, known) == readPlainGauges.end())
            gauge = known;
    // A known item moves to the end, where a new one would be appended too. This gives the items
    // the order of the file and keeps those already read behind the candidates.
    if (gauge)
        gauge->moveTo(page->itemCount(TID_GAUGE) - 1);
    else
        gauge = page->appendItem(TID_GAUGE);
    readPlainGauges.push_back(gauge);
    gauge->changeValueT<uint16_t>(VID_GAUGE, type);
    exchangeWords(archive, *gauge, {{{"name", VID_NAME}, {"rate", VID_REL_RATE}, {"automatic", VID_AUTO}}});
    exchangeInputs(gauge, false);
    exchangeRest(gauge);
}

// ---- Properties

void SetupXmlSerializer::exchangeObject(const Item& item, const LeftOut& leftOut,
                                        const std::function<Properties*()>& properties) {
    if (!archive.isLoading()) {
        if (const ArchiveScope list("properties", archive); list)
            for (const auto& [name, property] : exportedProperties(properties())) {
                // Properties of a group are written with its members. Animation files are left out of the
                // rehearsal, so that the final document stores their data.
                if (!property->shouldStore() || property->isMulti() ||
                    (name == "animationFile" && !rehearsal->isOver))
                    continue;
                const ArchiveScope element(writtenName(*item, name), archive);
                property->serialize(archive);
            }
        exchangeRest(item, leftOut, true);
        return;
    }
    // The memento is taken while the "properties" scope is open, so it keeps that place after the
    // archive has moved on. It stays null if the file has no such element, and then just the rest
    // is read.
    quor::RCPtr<quor::ArchiveMemento> place;
    if (const ArchiveScope list("properties", archive); list) place = archive.createMemento();
    const bool comesAgain = exchangeRest(item);
    if (!place) return;
    const bool isGroup = gaugeTypeOf(*item) == GAUGE_GROUP;
    pendingProperties.push_back({objectName(*item), isGroup, comesAgain, properties, place});
    // An object that comes again is queued twice. The first entry is applied without complaints;
    // this copy has comesAgain set to false, which makes applyInSteps report values that weren't
    // accepted.
    if (comesAgain) editableProperties.push_back({objectName(*item), isGroup, false, properties, place});
}

void SetupXmlSerializer::applyPendingProperties() {
    // The queue is emptied before the work starts, so these entries can't be applied a second time
    // by the next call.
    applyProperties(std::exchange(pendingProperties, {}));
}

void SetupXmlSerializer::applyProperties(const std::vector<PendingProperties>& objects) {
    // Cuts the objects into batches that are settled one after another. If itemsInStep were 100,
    // 250 objects would make batches of 100, 100 and 50.
    for (size_t first = 0; first < objects.size(); first += itemsInStep)
        applyInSteps(std::span(objects).subspan(first, std::min(itemsInStep, objects.size() - first)));
}

// Sets values in repeated silent passes until the properties of the objects no longer change, then
// once more over the whole batch to report what was refused.
void SetupXmlSerializer::applyInSteps(std::span<const PendingProperties> objects) {
    const auto describe = [](const PendingProperties& object, const std::string& name, const String& reason) {
        return String("%0, %1: %2").arg(object.owner).arg(String(name)).arg(reason);
    };
    // Filled from two sides: by the error scope below and by the catch clause in apply. It is
    // cleared before a value is set, so a reason can't be blamed on the next property.
    String refusal; // the reason why the last value was refused
    const quor::PropertyErrorScope errors([&](const std::exception& error) { refusal = error.what(); });
    const auto apply = [&](const PendingProperties& object, const std::vector<ExportedProperty>& list,
                           bool isLastTime) {
        // Reading works on a clone, so that the stored place is untouched for the next pass and
        // for the copy in editableProperties.
        const quor::RCPtr<quor::ArchiveMemento> from = object.place->clone();
        for (const auto& [name, property] : list) {
            const ArchiveScope element(nameInFile(*from, name), *from);
            // In older files, a group also has the properties of its first member.
            if (!element || property->isExpired() || !property->hasCommonValue()) continue;
            if (object.isGroup && isOutlineWord(name)) continue; // the members determine the outline
            String text;
            const bool hasText = from->serializeAttribute("value", text);
            if (hasText) {
                // Setting the same name again could choose a companion channel, which has that name too.
                if (text == property->getStringValue()) continue;
                // "None" must not replace a "formatString" that isn't among the special formats.
                if (name == "specialFormat" && text == translate("None") &&
                    property->getStringValue().empty())
                    continue;
            }
            refusal.clear();
            // In the last pass, text that can't be converted ends the import with an exception
            // that names object and property. Other refusals only become warnings, and in earlier
            // passes both are passed over.
            try {
                property->serialize(*from);
            } catch (const quor::BadStringConversion& error) {
                // The property that fits this text may only appear in a later pass.
                if (isLastTime) throw quor::BadStringConversion(describe(object, name, error.message()));
            } catch (const quor::Exception& error) {
                refusal = error.message();
            }
            // Warnings wait for the last pass, as a value refused now may be accepted once another
            // property has been set.
            if (!isLastTime) continue;
            // Pictures are stored with the path of their file, and shown by its name.
            const auto isShown = [&, shown = property->isExpired() ? String() : property->getStringValue()] {
                // For the text "pictures/logo.png", a property that shows "logo.png" counts as
                // set. The test for empty keeps a path without a file name from matching a
                // property that shows nothing.
                return shown == text || (!shown.empty() && shown == quor::fileName(text));
            };
            // Only text values are compared with the file. A number may be shown as "1.50" where
            // the file has "1.5", which is no refusal.
            const bool isTaken =
                !hasText || property->isExpired() || !property->getVariant().isText() || isShown();
            if (refusal.empty() && !isTaken) refusal = translate("\"%0\" is unknown.").arg(text);
            if (!refusal.empty()) warn(describe(object, name, refusal));
        }
    };
    // The list is the one from before the values were set in the current pass, so that isSettled
    // can compare it with the properties as they are now.
    struct Object {
        const PendingProperties* pending;
        std::vector<ExportedProperty> list;
    };
    std::vector<Object> unsettled;
    for (const PendingProperties& object : objects) unsettled.push_back({&object, {}});
    // Compares names and their order, not values. If setting a value adds a property, the lists
    // differ and the object gets another pass, in which the new property receives its value. The
    // test for expired ones catches a property that was replaced by another of the same name.
    const auto isSettled = [](const Object& object) {
        return std::ranges::equal(object.list, exportedProperties(object.pending->properties()), {},
                                  &ExportedProperty::element, &ExportedProperty::element) &&
               std::ranges::none_of(object.list, [](const auto& row) { return row.property->isExpired(); });
    };
    const String title = translate("Import Setup");
    for (int pass = 0; pass < mostPropertyPasses && !unsettled.empty(); ++pass) {
        {
            // The inner block ends the undo step of the pass before isSettled looks at the
            // outcome.
            const SetupUndoScope step(setup, title);
            for (Object& object : unsettled) {
                // Progress counts an object once, however many passes it takes.
                if (pass == 0) steps.next();
                object.list = exportedProperties(object.pending->properties());
                apply(*object.pending, object.list, false);
            }
        }
        std::erase_if(unsettled, isSettled);
    }
    // Settled objects are included, as setting values of one object may have altered another.
    // Values that already match the file are skipped, so this pass mostly compares.
    const SetupUndoScope step(setup, title);
    for (const PendingProperties& object : objects)
        apply(object, exportedProperties(object.properties()), !object.comesAgain);
}

// Covers the listed pages only. The page for all screens needn't be added as in writePages,
// because hasGaugeProperties grants its gauges no properties.
void dropGaugeProperties(const Setup& setup, const TransferSteps& steps) {
    const Screen& screen = setup.part<Screen>();
    for (const uint16_t id : screen.pageIds())
        for (const auto& gauge : screen.page(id)->gaugeModel().allGauges()) {
            gauge->dropProperties();
            steps.rest();
        }
}
