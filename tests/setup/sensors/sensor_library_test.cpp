/*
 * Loads sensor libraries from files and checks the categories and sensors that come out. The
 * fixture builds a library in its own session, turns it into store bytes or XML, and writes it to
 * a temporary folder for SensorLibrary::load to read. Tests compare the lists as text, and check
 * that a refused file leaves the former lists in place. The last test goes through the shared
 * instance, which finds its file in the program's shared data folder.
 */
#include "setup/sensors/sensor_library.h"

#include <fstream>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/known_folders.h"
#include "setup/store/ids.h"
#include "setup/store/item_xml.h"
#include "setup/store/setup_item_adaptor.h"
#include "support/temporary_folder.h"

namespace {

class SensorLibraryFile : public testing::Test {
  protected:
    void addSensor(uint16_t tid, const char* name, const char* category) {
        SetupItemAdaptor sensor = library.appendItem(tid);
        sensor.setString(VID_NAME, name);
        // With an empty category no value is stored at all; such sensors are listed under the
        // category with the empty name.
        if (*category) sensor.setString(VID_CATEGORY, category);
    }
    quor::String writeFile(const std::string& content, const char* name = "sensors.library") const {
        // The unnamed stream is closed at the end of this statement, so the file is complete
        // before its path is returned. Binary mode keeps the store's bytes from being changed as
        // line ends. A second call with the same name replaces the file.
        std::ofstream(folder.path / name, std::ios::binary) << content;
        return quor::fromSystemPath(folder.path / name);
    }
    std::string storeFile() const {
        const std::vector<char> bytes = session.toBytes();
        return {bytes.begin(), bytes.end()};
    }

    const TemporaryFolder folder;
    Velmora5::Session session;
    // Uses session in its initialiser, so it has to stay below it.
    SetupItemAdaptor library = SetupItemAdaptor(session.root()).appendItem(TID_SENSOR_LIBRARY);
};

/// Returns a line for each category.
std::string textOf(SensorLibrary& library) {
    std::string text;
    for (const auto& category : library.categories().rows()) {
        text += category->name().toUtf8() + ":";
        for (const auto& sensor : category->rows()) text += " " + sensor->name().toUtf8();
        text += "\n";
    }
    return text;
}

// Returns the message of a refused load, or an empty text if the load succeeds. Exceptions of
// other types pass through and fail the test.
std::string failureOf(SensorLibrary& library, const quor::String& path) {
    try {
        library.load(path);
    } catch (const quor::Exception& failure) {
        return failure.message().toUtf8();
    }
    return {};
}

} // namespace

TEST_F(SensorLibraryFile, GivesTheSameListsAsStoreAndAsXml) {
    addSensor(TID_SCALAR, "10bar", "pressure");
    addSensor(TID_FUNCTION, "NTC", "Temperature");
    addSensor(TID_SCALAR, "5bar", "Pressure");
    addSensor(TID_SCALAR, "Pot", "");
    addSensor(TID_SCALAR, "Odd", "All");
    // NTC was added second but follows the scalars in "All". "pressure" and "Pressure" stay two
    // categories, though their case doesn't put them on different sides of "Temperature". The
    // sensor whose own category is "All" appears there once and makes no second category of that
    // name.
    const char* const lists =
        "All: 10bar 5bar Pot Odd NTC\n"
        ": Pot\n"
        "pressure: 10bar\n"
        "Pressure: 5bar\n"
        "Temperature: NTC\n";
    SensorLibrary fromStore, fromXml;
    fromStore.load(writeFile(storeFile()));
    fromXml.load(writeFile(Velmora5::storeItemToXml(session.root())));
    EXPECT_EQ(textOf(fromStore), lists);
    EXPECT_EQ(textOf(fromXml), lists);

    // A picker may still use a sensor of a library that has been replaced.
    const auto held = fromStore.findCategory("Temperature")->rows()[0];
    library.remove();
    library = SetupItemAdaptor(session.root()).appendItem(TID_SENSOR_LIBRARY);
    fromStore.load(writeFile(storeFile()));
    EXPECT_EQ(textOf(fromStore), "All:\n");
    // The load above replaced the lists, yet the held sensor must still reach its store item.
    EXPECT_EQ(SetupItemAdaptor(held->storeItem()).getTid(), TID_FUNCTION);
}

TEST_F(SensorLibraryFile, IsRefusedAndLeavesTheOldSensors) {
    addSensor(TID_SCALAR, "Pot", "Angle");
    SensorLibrary sensors;
    sensors.load(writeFile(storeFile()));
    // From here on the stored session is readable but contains no library, which gives a message
    // of its own without the "Could not load" prefix.
    library.remove();
    const std::string unreadable = "Could not load sensor library: ";
    EXPECT_EQ(failureOf(sensors, writeFile(storeFile())), "Invalid sensor library");
    // Only the length is compared: some reason must follow the prefix, whatever its wording.
    EXPECT_GT(failureOf(sensors, writeFile("VELMORA")).size(), unreadable.size());
    EXPECT_TRUE(failureOf(sensors, writeFile("<a")).starts_with(unreadable));
    EXPECT_EQ(failureOf(sensors, writeFile("")), "Invalid sensor library");
    EXPECT_TRUE(failureOf(sensors, "/nowhere/sensors.library").starts_with(unreadable));
    // None of the five failed loads may have emptied or partly replaced the lists.
    EXPECT_EQ(textOf(sensors), "All: Pot\nAngle: Pot\n");
}

TEST_F(SensorLibraryFile, IsLookedForUntilItIsThere) {
    // Must precede the first call of instance(), or the search would go to the real folder of the
    // machine.
    quor::overrideKnownFolder(quor::ProgramFolder::SharedData, quor::fromSystemPath(folder.path));
    const auto programFolder =
        quor::toSystemPath(quor::getAppDataFolder(quor::ProgramFolder::SharedData, true));
    EXPECT_EQ(SensorLibrary::instance().all().rowCount(), 0);
    addSensor(TID_SCALAR, "Pot", "Angle");
    std::filesystem::rename(quor::toSystemPath(writeFile(storeFile())), programFolder / "sensors.library");
    // The first search found no file. That result mustn't be kept for good: this call has to
    // search again and find the one sensor.
    EXPECT_EQ(SensorLibrary::instance().all().rowCount(), 1);
    // The override is global, so it is taken back for the tests that run later in this process.
    quor::overrideKnownFolder(quor::ProgramFolder::SharedData, {});
}
