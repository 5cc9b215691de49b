/*
 * Converts a setup file to another form for a command that runs without a window. The input is
 * loaded, converted to another type of display if the output's name asks for it, and then written
 * as XML, as an editable setup, or as one of two exports that are built from a scratch copy.
 * Failures leave as exceptions, while other messages go to the output function. The arguments and
 * the output path are checked before anything is loaded, so a wrong call ends early.
 */
#include "exchange/command_line/convert_setup.h"

#include "checks/conversion/setup_converter.h"
#include "exchange/export/build_locked_setup.h"
#include "exchange/export/export_setup.h"
#include "exchange/export/raw_setup.h"
#include "exchange/xml/display_setup_xml.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/scratch_file.h"
#include "framework/services/work_progress.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"

using quor::String;
using quor::translate;
using quor::logging::Level;

namespace {

/// Writes the messages, and throws the errors together as one exception.
void passOn(const TransferLog& messages, const CommandOutput& output) {
    // Errors are collected instead of thrown at once, so that the messages after the first error
    // are still written.
    quor::StringList errors;
    for (const auto& [level, text] : messages) {
        if (level == Level::Error)
            errors.push_back(text);
        else
            output(level, text);
    }
    if (!errors.empty()) throw quor::Exception(quor::join(errors, "\n"));
}

/// Returns the type of display that the file's name contains, as in "race.wzn510.qvnp" and "race.wzn510.xml".
uint16_t displayTypeOfOutput(const String& path) {
    // The path as a whole is tried first. If it tells nothing, as may be with "race.wzn510.xml",
    // ".xml" is removed and the ending of "race.wzn510" is looked up.
    if (const uint16_t type = displayTypeOfFile(path); type != DISPLAY_UNKNOWN) return type;
    const auto* const named =
        findDisplayTypeByExtension(quor::fileExtensionNoDot(quor::removeExtension(path)));
    return named ? named->id : uint16_t(DISPLAY_UNKNOWN);
}

// Returns the setup itself if the output names no display. Types are compared by their file
// extension, so two types that share one count as equal and need no conversion.
std::shared_ptr<Setup> forDisplayOf(const String& path, std::shared_ptr<Setup> setup,
                                    const CommandOutput& output) {
    const uint16_t wanted = displayTypeOfOutput(path);
    if (wanted == DISPLAY_UNKNOWN || setupExtension(wanted) == setupExtension(setup->getDisplayType().id))
        return setup;
    SetupConverter converter(*setup, wanted, true, output);
    converter.convert(quor::WorkProgress());
    return converter.openResult();
}

} // namespace

void convertSetupCommand(const quor::StringList& arguments, const CommandOutput& output) {
    // With a wrong number of arguments the target matches none of the words below, so the usage
    // text is thrown before the arguments 2 and 3 are read.
    const String target = arguments.size() == 4 ? arguments[1] : String();
    if (target != "xml" && target != "setup" && target != "raw" && target != "locked")
        throw quor::Exception("Usage: --convert-setup <xml|setup|raw|locked> INPUT OUTPUT");
    const String &input = arguments[2], &path = arguments[3];
    requireNewFile(path);

    const ImportedSetup loaded =
        target == "setup" ? loadSetupForImport(input) : ImportedSetup{Setup::openShared(input), {}};
    passOn(loaded.messages, output);
    if (target == "setup" && loaded.setup->getSetupKind() != Setup::Kind::Display)
        throw quor::Exception(translate("A locked setup can't be converted to an editable one."));
    const std::shared_ptr<Setup> setup = forDisplayOf(path, loaded.setup, output);
    if (target == "xml") {
        passOn(writeDisplaySetupXml(*setup, path), output);
    } else if (target == "setup") {
        setup->saveAs(path);
    } else {
        // Both exports read a file, not the object in memory. The setup may just have been
        // converted, so its present state is saved to a scratch file first.
        const quor::ScratchFile copy("raw");
        setup->saveCopy(copy.path);
        const ExportReport report{output};
        tellSetupErrors(*setup, report);
        if (target == "raw")
            saveRawSetup(exportSetup(copy.path, {}, report), path);
        else
            buildLockedSetup(copy.path, {}, report).save(path);
    }
    output(Level::Info, translate("Exported to %0").arg(path));
}
