/*
 * Puts each obstacle where a file belongs and hands its path to the program's readers and writers
 * in turn. A call passes when it throws quor::Exception and leaves something other than a regular
 * file at the path. The table of uses pairs a file ending with a call, and the loops cross it with
 * the obstacles from the support code, so a new format needs just one more row.
 */
#include <functional>

#include <gtest/gtest.h>

#include "app/plug_ins.h"
#include "can/database/can_export.h"
#include "can/database/import_dbc_model.h"
#include "can/database/obdii_scan_log.h"
#include "can/database/protected_can_file.h"
#include "can/ports/can_asc_file_reader.h"
#include "can/ports/capture_export.h"
#include "ecu/model/qin.h"
#include "ecu/qin/qin_file.h"
#include "exchange/xml/display_setup_xml.h"
#include "features/tracks/kml_reader.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "graphics/bitmaps/image_files.h"
#include "setup/model/setup.h"
#include "sim/packages/package.h"
#include "support/new_setup.h"
#include "support/obstacles.h"
#include "support/temporary_folder.h"

using quor::String;

/// Code that doesn't use the program's own file functions would hang, as opening a pipe never returns.
TEST(Obstacles, InAFilesPlaceAreToldAndHoldNothingUp) {
    plugIntoSetups();
    // Declared before the table, as the writing lambdas hold it by reference.
    const NewSetup made;
    const struct {
        const char* ending;
        std::function<void(const String& path)> use;
    } uses[] = {
        {".jw6.qvn", [](const String& path) { ::Setup::openShared(path); }},
        {".jw6.qvn", [](const String& path) { ::Setup::openPreview(path); }},
        {".jw6.qvn", [&](const String& path) { made.setup->saveAs(path); }},
        {".xml",
         [](const String& path) {
             // This reader reports failure by returning no setup, so the lambda turns that into
             // the exception that the shared check expects.
             if (!readDisplaySetupXml(path).setup) throw quor::Exception("It tells why in its messages.");
         }},
        {".xml", [&](const String& path) { writeDisplaySetupXml(*made.setup, path); }},
        {".dbc", [](const String& path) { ImportDbcModel().load(path); }},
        {".dbc", [&](const String& path) { exportCanToDbc(path, *made.setup, {}); }},
        {".log", [](const String& path) { readObdiiScanLog(path); }},
        {".asc", [](const String& path) { const CanAscFileReader reader(path); }},
        {".qcap", [](const String& path) { canmonitor::importCapture(path); }},
        {".qin", [](const String& path) { quorcom::readQin(path); }},
        {".kml", [](const String& path) { readKmlTrack(path); }},
        {".kmz", [](const String& path) { readKmlTrack(path); }},
        {".png", [](const String& path) { loadImageFile(path); }},
        {".jwxmodel", [](const String& path) { JwModelPackageLocal::loadPackage(path); }},
    };
    const TemporaryFolder folder;
    for (const Obstacle& obstacle : obstacles) {
        for (const auto& use : uses) {
            const std::filesystem::path path = folder.path / (std::string(obstacle.name) + use.ending);
            // Uses with the same ending share a path: .jw6.qvn occurs three times, so the obstacle
            // of the use before is still there. Removing a path that doesn't exist is no error.
            std::filesystem::remove(path);
            obstacle.putAt(path);
            // The pointer difference is the row in the table, which tells apart uses of one
            // ending: 2 is saveAs, 0 is openShared.
            EXPECT_THROW(use.use(quor::fromSystemPath(path)), quor::Exception)
                << obstacle.name << " " << &use - uses << use.ending;
            // symlink_status doesn't follow links, so a link counts as a link whatever it points
            // to. The check fails if a writer has put an ordinary file in the obstacle's place.
            EXPECT_NE(std::filesystem::symlink_status(path).type(), std::filesystem::file_type::regular);
        }
    }
}
