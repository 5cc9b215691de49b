/*
 * Writes a display setup as XML and reads it back, with methods that mostly serve both directions:
 * they ask the archive whether it is loading and then store into the items or read from them. An
 * item's leftovers go through exchangeRest. In a trial run it only pairs written and read items by
 * number, and in the final writing it stores what the paired item lacks. When a real file is read,
 * the leftovers are queued and applied late, after the readable elements, so the order of calls in
 * `read` matters. Failures in single parts become warnings in the shared message list, while a
 * cancelled transfer or an invalid value ends the run.
 */
#include "exchange/xml/setup_xml_serializer.h"

#include <algorithm>

#include "features/leds/led_rule_items.h"
#include "features/leds/led_rules_xml.h"
#include "framework/base/characters.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/serial/archive/archive.h"
#include "framework/services/base64.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "logdata/logger/logger_setup.h"
#include "setup/channels/channel_flags.h"
#include "setup/model/installed_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"
#include "widgets/properties/property_error_scope.h"

using quor::ArchiveScope;
using quor::ArchiveSection;
using quor::String;
using quor::translate;

namespace {

// Whitespace is dropped before decoding, so text that is wrapped or indented in the document
// decodes like one unbroken run: "QUJD", a line break and "REVG" become "QUJDREVG" and give
// "ABCDEF".
std::string decodeData(std::string text) {
    std::erase_if(text, [](char letter) { return quor::isSpace(letter); });
    return quor::base64Decode(text);
}

std::string readBase64(quor::Archive& archive) {
    std::string text;
    archive.serializeElement("data", text);
    return decodeData(std::move(text));
}

void writeBase64(quor::Archive& archive, std::string_view bytes) {
    std::string text = quor::base64Encode(bytes);
    archive.serializeElement("data", text);
}

/// Returns what the settings leave out, such as the parts that have their own sections.
LeftOut notInSettings() {
    LeftOut leftOut{{VID_DISPLAY_TYPE, VID_EDITOR_VERSION, VID_COMPATIBILITY_VERSION},
                    {TID_SCREEN_PAGES, TID_OUTPUT, TID_CONNECTION, TID_LED_GROUP, TID_FONT_TABLE,
                     TID_CODEPAGE_DEF, TID_FIRMWARE, TID_KLX_PROTECTED_CAN, TID_ACL}};
    // Sensor kinds that count as input sources stay in the settings. The other kinds in the table
    // join the ids to leave out.
    for (const SensorTypeInfo& kind : sensorTypeTable())
        if (!isInputSourceTid(kind.tid)) leftOut.tids.push_back(kind.tid);
    return leftOut;
}

// The readable elements of writeGraphics already carry the picture's bytes, its size and the
// dithering flag, so a rest that repeated them would store the data twice.
LeftOut notInGraphics() {
    return {{VID_DATA, VID_DATA_SIZE, VID_SIZEX, VID_SIZEY, VID_UUID_STR, VID_SMOOTH}, {TID_GRAPHIC_STREAM}};
}

} // namespace

SetupXmlSerializer::SetupXmlSerializer(Setup& setup, quor::Archive& archive, TransferLog& messages,
                                       XmlRehearsal* rehearsal, TransferSteps& steps)
    : setup(setup), archive(archive), messages(messages), rehearsal(rehearsal), steps(steps) {
    // `place` is looked up when the archive reports a failure, not when the handler is connected,
    // so the warning names the item that is being read at that moment.
    archive.failed.connect(&listener,
                           [this](const String& text) { warn(String("'%0', %1").arg(place).arg(text)); });
}

SetupXmlSerializer::~SetupXmlSerializer() = default;

// The order here isn't the order of reading: the settings are written last, but `read` fetches
// them first. Writing needs a rehearsal object, as the graphics and the rests look things up in it
// without a null check.
void SetupXmlSerializer::write(const Setup& defaults) {
    if (const quor::RCPtr<SetupItem> model = installedModelItem(setup))
        warn(translate("The JWX Model '%0' isn't in the file. Load its package again after an import.")
                 .arg(model->getString(VID_NAME)));
    writeCanPorts();
    writeChannels(-1);
    writePages();
    exchangePresets();
    exchangeSharedSensors();
    writeGraphics();
    exchangeLeds();
    exchangeLogger();
    exchangeSensorSupply();
    exchangeFonts();
    writeSettings(defaults);
}

// Reads the pages in another undo step than the channels, as gauges learn of new channels only when a step
// ends.
void SetupXmlSerializer::read(const quor::FileVersion& savedBy) {
    const String title = translate("Import Setup");
    SetupUndoScope channels(setup, title);
    readSettings();
    exchangeFonts();
    readGraphics();
    exchangePresets();
    exchangeSharedSensors();
    readCanPorts();
    readChannels();
    steps.next(); // reports progress, as each part may take long
    // The first call passes false because more names are still to come: exchangeSensorSupply
    // exchanges another channel name, and the call that passes true follows it.
    resolveInputs(false);
    pairCompanions();
    // Has to run before keepUnits, as the units of library sensors come from their rests. The
    // rests applied here leave the queue, so applyRests doesn't handle them a second time.
    applyLibrarySensors();
    keepUnits(savedBy);
    steps.next();
    channels.end();
    steps.next();

    readPages();

    SetupUndoScope others(setup, title);
    tellFailures("led_rules", [this] { exchangeLeds(); });
    tellFailures("logger", [this] { exchangeLogger(); });
    exchangeSensorSupply();
    resolveInputs(true);
    // Ends this undo step before applyRests, which opens a step of its own for each batch.
    others.end();
    completeMaths();
    applyRests();
    // A rehearsal skips the conversion, so the items that are compared afterwards keep the signals
    // as they were read.
    if (!rehearsal) convertSentSignals();
}

// Nested calls put their names in front from the inside out: an error "x" while reading "oil"
// within "logger" arrives as "'logger': 'oil': x". The scope object restores the previous `place`
// on return and also when an exception passes.
void SetupXmlSerializer::readAt(const String& name, const std::function<void()>& read) {
    const quor::ValueScope here(place, name);
    try {
        read();
    } catch (const quor::BadStringConversion& error) {
        throw quor::BadStringConversion(String("'%0': %1").arg(name).arg(error.message()));
    }
}

// The two handlers that rethrow must stand before the general one, or a cancelled import and an
// invalid value would turn into warnings and the import would go on. Whatever `read` had changed
// before it failed stays in the setup.
void SetupXmlSerializer::tellFailures(const String& name, const std::function<void()>& read) {
    try {
        readAt(name, read);
    } catch (const quor::OperationAbortedException&) {
        throw;
    } catch (const quor::BadStringConversion&) {
        throw;
    } catch (const quor::Exception& error) {
        warn(String("'%0': %1").arg(name).arg(error.message()));
    }
}

void SetupXmlSerializer::warn(const String& text) {
    messages.push_back({quor::logging::Level::Warning, text});
}

// ---- Values

void SetupXmlSerializer::exchangeWords(quor::Archive& place, SetupItem& item, std::span<const Word> words) {
    for (const auto& [element, vid] : words) {
        const bool isLoading = place.isLoading();
        // A value the item doesn't have gets no element. When loading, a missing element in turn
        // leaves the item's value as it is.
        if (!isLoading && !item.hasValue(vid)) continue;
        if (Velmora5::valueKind(vid) == Velmora5::ValueKind::Text) {
            String text = item.getString(vid);
            if (place.serializeElement(element, text) && isLoading) item.changeString(vid, text);
            continue;
        }
        if (Velmora5::valueKind(vid) == Velmora5::ValueKind::Real) {
            double real = isLoading ? 0 : item.getValueOr<double>(vid, 0);
            if (place.serializeElement(element, real) && isLoading) item.changeValueT<double>(vid, real);
            continue;
        }
        uint64_t number = isLoading ? 0 : item.getInteger(vid);
        // An equal number isn't stored again. The hasValue test matters for an item without the
        // value: it might report the same number as a default, and the number from the file must
        // still be stored explicitly.
        if (!place.serializeElement(element, number) || !isLoading ||
            (item.hasValue(vid) && item.getInteger(vid) == number))
            continue;
        item.setInteger(vid, number);
        // Reading the value back reveals lost bits: if only 8 bits were kept, 300 would come back
        // as 44. The exception passes through tellFailures, so it ends the import.
        if (item.getInteger(vid) != number) // the stored value has fewer bits
            throw quor::BadStringConversion(translate("%0 is out of range.").arg(number));
    }
}

void SetupXmlSerializer::exchangeItems(const std::string& element, SetupItem& owner, uint16_t tid,
                                       const std::function<void(const Item&)>& exchange) {
    const ArchiveScope list(element + "s", archive);
    // When loading, a missing list returns before deleteItems and keeps the owner's items, whereas
    // a list that is present but empty removes them.
    if (!list) return;
    if (!archive.isLoading()) {
        for (uint32_t index = 0; index < owner.itemCount(tid); ++index) {
            const ArchiveScope each(element, archive);
            exchange(owner.itemAt(tid, index));
        }
        return;
    }
    owner.deleteItems(tid);
    for (ArchiveSection each(element, archive); each.next();) exchange(owner.appendItem(tid));
}

// Finds the counterpart in two steps, from the item's address to its number and from the number to
// the item that was read. If either is unknown, `made` is null and there is nothing to compare
// with. Looking up a number that wasn't read back adds a null entry to the map, which has the same
// effect.
StoredRest SetupXmlSerializer::restOf(const Item& item, const LeftOut& leftOut, bool hasProperties) const {
    const auto number = rehearsal->numbers.find(item.get());
    const Item found = number == rehearsal->numbers.end() ? nullptr : rehearsal->made[number->second];
    const SetupItemAdaptor made = found ? found->storeItem() : nullptr;
    if (hasProperties) return {item->storeItem(), made, leftOut};
    return StoredRest::withReplaced(item->storeItem(), made, leftOut);
}

bool SetupXmlSerializer::exchangeRest(const Item& item, const LeftOut& leftOut, bool hasProperties) {
    uint32_t number = 0;
    // During the trial, a number takes the place of the rest in both directions: the writer
    // assigns it, and the reader files its new item under it. The result is false, as no rest
    // exists yet.
    if (rehearsal && !rehearsal->isOver) {
        // Numbers count up from 0 in the order of writing, so the third item gets 2. An item that
        // is written again keeps its first number, as emplace doesn't replace an entry.
        if (!archive.isLoading())
            number = rehearsal->numbers.emplace(item.get(), rehearsal->numbers.size()).first->second;
        if (archive.serializeElement("rehearsed", number) && archive.isLoading())
            rehearsal->made[number] = item;
        return false;
    }
    if (archive.isLoading()) {
        const ArchiveScope element("stored", archive);
        const String name = item->getString(VID_NAME);
        // The rest is parsed now, while the archive is at its element, but only queued. A rest
        // that can't be parsed gives a warning, and the method still returns true because the
        // element exists.
        if (element)
            tellFailures(name.empty() ? String("stored") : name,
                         [&] { pendingRests.push_back({item, StoredRest(archive)}); });
        return bool(element);
    }
    const StoredRest rest = restOf(item, leftOut, hasProperties);
    if (rest.isEmpty()) return false;
    const ArchiveScope element("stored", archive);
    rest.write(archive);
    return true;
}

/// Restores the sensors from the library, which only the rests of their channels contain. Their units decide
/// how the inputs are converted.
void SetupXmlSerializer::applyLibrarySensors() {
    // Rests of deleted items stay in the queue, where applyRests skips them by the same validity
    // test.
    std::erase_if(pendingRests, [](PendingRest& pending) {
        if (!pending.item->isValid() || !pending.rest.hasValue(VID_FROM_LIBRARY)) return false;
        pending.rest.yieldTo(*pending.item);
        pending.rest.applyTo(*pending.item);
        return true;
    });
}

void SetupXmlSerializer::applyRests() {
    // All rests yield to the user's edits first, as the changes of an applied rest would be mistaken for
    // edits.
    for (PendingRest& pending : pendingRests)
        if (pending.item->isValid()) pending.rest.yieldTo(*pending.item);
    // The inner loop advances `index`, so 600 rests are applied in steps of 250, 250 and 100.
    // Validity is tested again, so an item that was deleted since the first pass is skipped.
    for (size_t index = 0; index < pendingRests.size();) {
        const SetupUndoScope step(setup, translate("Import Setup"));
        for (const size_t end = std::min(index + itemsInStep, pendingRests.size()); index < end; ++index)
            if (pendingRests[index].item->isValid())
                pendingRests[index].rest.applyTo(*pendingRests[index].item);
        steps.next();
    }
    // An edited property counts more than the value stored beside it.
    applyProperties(editableProperties);
}

// ---- Sections

void SetupXmlSerializer::writeSettings(const Setup& defaults) {
    // Compares the settings with those of a new setup, so a setup that differs in nothing but the
    // left out parts gets no element.
    const StoredRest rest(setup.getInfoItem()->storeItem(), defaults.getInfoItem()->storeItem(),
                          notInSettings());
    if (rest.isEmpty()) return;
    const ArchiveScope element("stored", archive);
    rest.write(archive);
}

// Reads the settings. They come first, as they contain the preferred units and the inputs of the display.
void SetupXmlSerializer::readSettings() {
    // Applied at once instead of being queued like the rests of items, so the sections read next
    // already see these settings.
    if (const ArchiveScope element("stored", archive); element)
        tellFailures("stored", [this] { StoredRest(archive).applyTo(*setup.getInfoItem()); });
}

void SetupXmlSerializer::writeGraphics() {
    const auto graphics = setup.findPart<GraphicModel>();
    if (!graphics) return;
    const ArchiveScope section("graphics", archive);
    for (int row = 0; row < graphics->rowCount(); ++row) {
        const auto graphic = graphics->graphicAt(row);
        if (!graphic) continue;
        String name = graphic->filePath().path();
        // Pictures are encoded only in the trial pass and kept by path. The final pass reuses
        // them, and a path without an entry means that encoding failed.
        if (!rehearsal->isOver) encode(*graphic);
        const auto picture = rehearsal->pictures.find(name);
        const bool isOk = picture != rehearsal->pictures.end();
        const ArchiveScope element("graphic", archive);
        // Both sizes are 0 for a picture that couldn't be encoded. readGraphics doesn't read these
        // two elements.
        int width = isOk ? picture->second.image.GetWidth() : 0,
            height = isOk ? picture->second.image.GetHeight() : 0;
        bool isDithered = graphic->isDithered();
        archive.serializeElement("filename", name);
        archive.serializeElement("width", width);
        archive.serializeElement("height", height);
        // Written only when dithering is off. readGraphics starts from true, so a missing element
        // means dithered.
        if (!isDithered) archive.serializeElement("dither16bpp", isDithered);
        // The element stays in the document with its file name but without data, and the item's
        // rest is skipped too.
        if (!isOk) {
            messages.push_back(
                {quor::logging::Level::Error, translate("Error loading graphic '%0'").arg(graphic->name())});
            continue;
        }
        // The trial document omits the data, as readPicture takes the pictures from memory during
        // a rehearsal.
        if (rehearsal->isOver) {
            const std::string& png = picture->second.png;
            uint64_t size = png.size();
            archive.serializeElement("size_bytes", size);
            std::string text = steps.onWorker([&](quor::WorkProgress&) { return quor::base64Encode(png); });
            archive.serializeElement("data", text);
        }
        exchangeRest(graphic->item(), notInGraphics());
    }
}

// Graphics with the same path share one picture, as emplace keeps the first entry. A cancellation
// passes through, while other failures just leave the path without an entry.
void SetupXmlSerializer::encode(const Graphic& graphic) {
    String name = graphic.filePath().path();
    const auto encoder = graphic.encoder();
    try {
        rehearsal->pictures.emplace(
            std::move(name), steps.onWorker([&](quor::WorkProgress& running) { return encoder(&running); }));
    } catch (const quor::OperationAbortedException&) {
        throw;
    } catch (const quor::Exception&) {
        // The error is reported when the document is written.
    }
}

void SetupXmlSerializer::readGraphics() {
    const ArchiveScope section("graphics", archive);
    if (!section) return;
    for (ArchiveSection element("graphic", archive); element.next();) {
        String name;
        bool isDithered = true;
        archive.serializeElement("filename", name);
        tellFailures(name, [&] { archive.serializeElement("dither16bpp", isDithered); });
        const std::optional<EncodedPicture> picture = readPicture(name);
        // Missing, empty and undecodable data all end here. The graphic isn't added, and its rest
        // isn't read.
        if (!picture) {
            warn(translate("Graphic '%0' has no data").arg(name));
            continue;
        }
        const Item item = setup.part<GraphicModel>().addPicture(name, *picture)->item();
        if (!isDithered) item->insertValueT<bool>(VID_SMOOTH, false);
        // Needs no list of left out parts, as exchangeRest uses that list only for writing.
        exchangeRest(item);
    }
}

std::optional<EncodedPicture> SetupXmlSerializer::readPicture(const String& name) {
    if (rehearsal) {
        const auto known = rehearsal->pictures.find(name);
        return known == rehearsal->pictures.end() ? std::nullopt : std::optional(known->second);
    }
    // The element is read before the worker starts, so the worker deals only with the text and not
    // with the archive.
    std::string text;
    archive.serializeElement("data", text);
    return steps.onWorker([&](quor::WorkProgress& running) -> std::optional<EncodedPicture> {
        // Turns decoding errors into an empty result, so the caller has one case to report. A
        // cancellation must still get out, hence its own handler in front.
        try {
            std::string bytes = decodeData(std::move(text));
            if (bytes.empty()) return std::nullopt;
            return EncodedPicture(std::move(bytes), &running);
        } catch (const quor::OperationAbortedException&) {
            throw;
        } catch (const quor::Exception&) {
            return std::nullopt;
        }
    });
}

void SetupXmlSerializer::exchangeFonts() {
    if (!archive.isLoading() && embeddedFontItems(setup).empty()) return;
    const ArchiveScope section("embedded_fonts", archive);
    if (!section) return;
    if (archive.isLoading()) {
        for (ArchiveSection element("font", archive); element.next();) {
            String name, fileName;
            archive.serializeAttribute("name", name);
            archive.serializeElement("filename", fileName);
            // A font that can't be embedded costs a warning, and the loop goes on with the next
            // one.
            tellFailures(fileName, [&] {
                SetupItemAdaptor font = embedFontBytes(setup, readBase64(archive), fileName);
                // The name from the file replaces the one that embedding gave the font. Without
                // the attribute, that one stays.
                if (!name.empty()) font.changeString(VID_FONT, name);
            });
        }
        return;
    }
    for (const SetupItemAdaptor& font : embeddedFontItems(setup)) {
        const Velmora5::StoredBytes bytes = font.getBytes(VID_DATA);
        // A font item without bytes gets no element, as there would be nothing to embed on import.
        if (bytes.empty()) continue;
        const ArchiveScope element("font", archive);
        String name = font.getString(VID_FONT), fileName = font.getString(VID_FILE_NAME);
        archive.serializeAttribute("name", name);
        archive.serializeElement("filename", fileName);
        writeBase64(archive, {bytes.data(), bytes.size()});
    }
}

void SetupXmlSerializer::exchangePresets() {
    SetupItem& contents = *setup.getInfoItem();
    // A setup with at most one gradient gets no section.
    if (!archive.isLoading() && contents.itemCount(TID_COLOUR_GRADIENT) < 2) return;
    const ArchiveScope section("colour_map_presets", archive);
    if (!section) return;
    String name;
    if (archive.isLoading()) {
        for (ArchiveSection element("preset", archive); element.next();) {
            // The name is the key for finding presets, so an element without one is skipped.
            if (!archive.serializeAttribute("name", name) || name.empty()) continue;
            // A gradient that already has this name is overwritten instead of getting a twin.
            Item preset = contents.findLocalUtf8(TID_COLOUR_GRADIENT, VID_NAME, name.toUtf8());
            if (!preset) preset = contents.appendItem(TID_COLOUR_GRADIENT);
            // If a name occurs twice in the file, the first element wins.
            if (!isFirst(preset, name)) continue;
            preset->changeString(VID_NAME, name);
            // The gradient is parsed into a local object and written to the item last, so a
            // parsing error leaves the item's colours untouched. The preset's rest is read even
            // then.
            tellFailures(name, [&] {
                ColourGradient gradient;
                gradient.serialize(archive);
                gradient.writePresetItem(preset.get());
            });
            exchangeRest(preset);
        }
        return;
    }
    for (uint32_t index = 0; index < contents.itemCount(TID_COLOUR_GRADIENT); ++index) {
        const Item preset = contents.itemAt(TID_COLOUR_GRADIENT, index);
        // Predefined gradients get no element, so a setup with nothing else but several of those
        // has an empty section.
        if (preset->isPredefined()) continue;
        const ArchiveScope element("preset", archive);
        name = preset->getString(VID_NAME);
        archive.serializeAttribute("name", name);
        ColourGradient gradient;
        gradient.readPresetItem(preset.get());
        gradient.serialize(archive);
        exchangeRest(preset);
    }
}

void SetupXmlSerializer::exchangeLeds() {
    const auto& layout = setup.getDisplayType().leds;
    if (!layout || !layout->supports_led_rules) return;
    const ArchiveScope section("led_rules", archive);
    if (!section) return;
    // Handles property errors until the method returns, so also while the separate rests are read.
    // Invalid values are thrown again to end the import, as in tellFailures, and other errors
    // become warnings.
    const quor::PropertyErrorScope errors([this](const std::exception& error) {
        if (const auto* const number = dynamic_cast<const quor::BadStringConversion*>(&error)) throw *number;
        warn(String("'led_rules': ") + error.what());
    });
    serializeLedRules(setup, archive, [this](const Item& rule) { exchangeRest(rule); });
    if (!archive.isLoading()) return;

    // In older files, the rests of rules have separate elements.
    std::map<String, Item> rules;
    // If rules share a name, emplace keeps the first, and a separate rest with that name goes to
    // it.
    for (const Item& rule : ledRulesOf(*setup.getInfoItem())) rules.emplace(rule->getString(VID_NAME), rule);
    String name;
    for (ArchiveSection element("rule_details", archive); element.next();)
        if (archive.serializeAttribute("name", name) && rules.contains(name)) exchangeRest(rules[name]);
}

void SetupXmlSerializer::exchangeLogger() {
    if (!setup.getDisplayType().hasLogging) return;
    // The logger's own serializer returns its complaints as texts, which are passed on as warnings
    // in both directions.
    if (const ArchiveScope section("logger", archive); section)
        for (const String& warning : LoggerSetup(setup.shared_from_this()).serialize(archive)) warn(warning);
}

void SetupXmlSerializer::exchangeSensorSupply() {
    if (!setup.getDisplayType().sensorSupplyControl.canBeAvailable()) return;
    // Writing needs an existing item. Reading goes on without one, as the item is created below,
    // but only once the section is known to exist, so a file without it adds nothing to the setup.
    if (!archive.isLoading() && !findSensorSupplyItem(setup)) return;
    const ArchiveScope section("sensor_supply", archive);
    if (!section) return;
    const Item supply = archive.isLoading() ? ensureSensorSupplyItem(setup) : findSensorSupplyItem(setup);
    exchangeChannelName("input", supply, RID_SENSOR_SUPPLY);
    exchangeRest(supply);
}
