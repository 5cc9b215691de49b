/*
 * Loads ready-made sensors from a library file and sorts them into categories for display.
 * `instance` finds and loads the file on demand; `load` opens it as a store or imports it as XML,
 * then adds each item to its own category and to "All". Categories are kept twice, in a map for
 * lookup by name and in a model for the order of rows, so both must change together. The sensors
 * hold the session of their file, which is why it may go out of scope after loading.
 */
#include "setup/sensors/sensor_library.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <optional>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/file_stream.h"
#include "framework/services/known_folders.h"
#include "setup/store/ids.h"
#include "setup/store/item_xml.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

using quor::String;
using Velmora5::ItemHandle;

namespace {

std::optional<String> findLibraryFile() {
    // The order matters: a library in the application folder hides one in the shared data folder.
    for (const String& folder :
         {quor::applicationFolder(), quor::getAppDataFolder(quor::ProgramFolder::SharedData, false)}) {
        const String path = quor::appendPath(folder, "sensors.library");
        if (std::filesystem::exists(quor::toSystemPath(path))) return path;
    }
    return std::nullopt;
}

bool isStoreFile(quor::Stream& file) {
    std::array<char, 7> start{};
    // A file too short for the signature is left to the XML import, which reports its own errors.
    if (file.size() < int64_t{start.size()}) return false;
    file.read(start.data(), start.size());
    // Goes back to the start, since the XML import reads from the same stream.
    file.seek(0);
    return std::string_view(start.data(), start.size()) == "VELMORA";
}

[[noreturn]] void throwUnreadable(const String& reason) {
    throw quor::Exception(quor::translate("Could not load sensor library: %0").arg(reason));
}

Velmora5::Session openLibrary(const String& path) {
    Velmora5::Session session;
    bool isStore = false;
    try {
        quor::FileStream file(path, quor::FileMode::Read | quor::FileMode::ShareAll);
        isStore = isStoreFile(file);
        if (!isStore) Velmora5::importXml(session.root(), file);
    } catch (const quor::Exception& failure) {
        throwUnreadable(failure.message());
    }
    // The stream is closed by now, as it belongs to the block above; the session opens a store by
    // its path. A true result means failure.
    if (isStore && session.openFile(path, Velmora5::FileReading::Whole))
        throwUnreadable(session.lastErrorString());
    return session;
}

} // namespace

SensorLibraryItem::SensorLibraryItem(const Velmora5::Session& library, ItemHandle item)
    : session(library.handle()),
      item(item),
      itemName(Velmora5::getString(item, VID_NAME)),
      itemCategory(Velmora5::getString(item, VID_CATEGORY)) {}

SensorLibraryItemModelTraits::SensorLibraryItemModelTraits() {
    Column& sensor = columns.emplace_back();
    sensor.headerTextGetter = [] { return quor::translate("Sensor"); };
    sensor.textGetter = [](const auto& item) { return item->name(); };
}

SensorCategoryModelTraits::SensorCategoryModelTraits() {
    Column& category = columns.emplace_back();
    category.headerTextGetter = [] { return quor::translate("Category"); };
    category.textGetter = [](const auto& item) { return item->name(); };
}

SensorLibrary& SensorLibrary::instance() {
    static SensorLibrary library;
    static bool isLoaded = false;
    // The flag is set after a successful load. If the file is missing or `load` throws, the next
    // call tries again; a missing file gives an empty library without an error.
    if (isLoaded) return library;
    if (const std::optional<String> path = findLibraryFile()) {
        library.load(*path);
        isLoaded = true;
    }
    return library;
}

SensorLibrary::SensorLibrary() : allSensors(std::make_shared<SensorCategory>(quor::translate("All"))) {
    clear();
}

void SensorLibrary::load(const String& path) {
    const Velmora5::Session session = openLibrary(path);
    const ItemHandle library = Velmora5::getItemAt(session.root(), TID_SENSOR_LIBRARY, 0);
    if (!library) throw quor::Exception(quor::translate("Invalid sensor library"));
    // Clearing waits until the file is open and has a library item, so those failures keep the
    // present sensors.
    clear();
    for (const uint16_t tid : Velmora5::getTypeList(library))
        for (const ItemHandle item : Velmora5::ItemIterator(library, tid))
            add(std::make_shared<SensorLibraryItem>(session, item));
}

std::shared_ptr<SensorCategory> SensorLibrary::findCategory(const String& name) const {
    const auto found = categoriesByName.find(name);
    return found == categoriesByName.end() ? nullptr : found->second;
}

void SensorLibrary::clear() {
    categoriesByName.clear();
    categoryModel.clear();
    // The category object is emptied but not replaced, so references from `all` stay valid. It
    // must then go back into the map and become row 0, which `findOrCreateCategory` relies on.
    allSensors->clear();
    categoriesByName.emplace(allSensors->name(), allSensors);
    categoryModel.append(allSensors);
}

void SensorLibrary::add(const std::shared_ptr<SensorLibraryItem>& sensor) {
    SensorCategory& category = findOrCreateCategory(sensor->category());
    category.append(sensor);
    // The sensor's own category may also be called "All".
    if (&category != allSensors.get()) allSensors->append(sensor);
}

SensorCategory& SensorLibrary::findOrCreateCategory(const String& name) {
    // Creates an empty map entry for a new name, and the reference lets the new category fill it
    // below. The map distinguishes case, so "Speed" and "speed" are two categories.
    std::shared_ptr<SensorCategory>& category = categoriesByName[name];
    if (category) return *category;
    category = std::make_shared<SensorCategory>(name);
    // The search skips row 0, which is "All" and not part of the sorted order. The other rows must
    // stay sorted by lower-case name. With All, Pressure and Temperature, a new "Speed" goes to
    // row 2.
    const auto& rows = categoryModel.rows();
    const auto place =
        std::upper_bound(rows.begin() + 1, rows.end(), name.lower(),
                         [](const String& wanted, const auto& row) { return wanted < row->name().lower(); });
    categoryModel.insertRow(int(place - rows.begin()), category);
    return *category;
}
