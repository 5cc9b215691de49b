#include "exchange/xml/display_setup_xml.h"

#include <utility>

#include "can/receive/received_upgrade.h"
#include "exchange/xml/setup_xml_serializer.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/serial/xml/archive_xml_doc.h"
#include "framework/services/files.h"
#include "framework/services/work_pauses.h"
#include "setup/channels/channel_limits.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/can_port_items.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

using quor::ArchiveMode;
using quor::String;
using quor::translate;

namespace {

size_t countSteps(Setup& setup) {
    size_t count = setup.getInfoItem()->itemCount(TID_OUTPUT);
    for (uint32_t port = 0; const auto equipment = getCanPortItem(setup, port); ++port)
        count += equipment->itemCount(TID_SOURCE);
    for (const auto& page : setup.getInfoItem()->getGroup(TID_SCREEN_PAGES)->items())
        count += page->itemCount(TID_GAUGE);
    return count;
}

/// Returns the number of steps for reading a document.
size_t countSteps(std::string_view document) {
    size_t count = 0;
    for (const auto& [element, steps] :
         {std::pair("<signal ", 1), std::pair("<channel ", 1), std::pair("<gauge ", 2)})
        for (size_t at = document.find(element); at != std::string_view::npos;
             at = document.find(element, at + 1))
            count += steps;
    return count;
}

std::string writeDocument(Setup& setup, const String& path, const Setup& defaults, XmlRehearsal& rehearsal,
                          TransferLog& messages, TransferSteps& steps) {
    quor::ArchiveXmlDoc document(ArchiveMode::Store);
    {
        const DisplayTypeInfo& display = setup.getDisplayType();
        const quor::ArchiveScope root("display_setup", document);
        std::string type(findDisplayTypeById(display.id)->name);
        String original = setup.getFilePath(), own = path, name = getSetupName(setup),
               notes = getNotes(setup), version = quor::product::version;
        uint32_t width = display.width, height = display.height;
        document.serializeAttribute("type", type);
        document.serializeAttribute("version", version);
        document.serializeAttribute("OriginalFilename", original);
        document.serializeAttribute("XMLFilename", own);
        document.serializeAttribute("screen_width", width);
        document.serializeAttribute("screen_height", height);
        document.serializeElement("setup_name", name);
        document.serializeElement("notes", notes);
        SetupXmlSerializer(setup, document, messages, &rehearsal, steps).write(defaults);
    }
    return steps.onWorker([&](quor::WorkProgress&) { return document.toStdString(); });
}

std::shared_ptr<Setup> readDocument(quor::Archive& document, XmlRehearsal* rehearsal, TransferLog& messages,
                                    TransferSteps& steps) {
    const quor::ArchiveScope root("display_setup", document);
    if (!root) throw quor::Exception(translate("Not a valid display setup file"));
    String typeName, version, name, notes;
    document.serializeAttribute("type", typeName);
    document.serializeAttribute("version", version); // missing in files of earlier versions
    const quor::FileVersion savedBy = quor::parseVersion(version);
    const DisplayTypeTableEntry* const type = findDisplayTypeByName(typeName);
    if (!type)
        throw quor::Exception(translate("Display type %0 not recognised by this version of %1")
                                  .arg(typeName)
                                  .arg(quor::product::name));

    requireEditable(type->id);
    std::shared_ptr<Setup> setup = Setup::createNew(type->id);
    setup->getSetupCheck().setLive(false);
    if (document.serializeElement("notes", notes) && !notes.empty()) setNotes(*setup, notes);
    if (document.serializeElement("setup_name", name) && name != getSetupName(*setup))
        setSetupName(*setup, name);
    SetupXmlSerializer(*setup, document, messages, rehearsal, steps).read(savedBy);
    {
        const SetupUndoScope scope(*setup, translate("Import Setup"));
        dropOldLabels(setup->getInfoItem().get(), savedBy);
        upgradeReceivedSignals(*setup, savedBy);
    }
    if (rehearsal) dropGaugeProperties(*setup, steps);
    return setup;
}

/// Returns the setup with a deleter that lets windows respond while the setup is deleted.
std::shared_ptr<Setup> goingInSteps(std::shared_ptr<Setup> setup, const TransferSteps& steps) {
    Setup* const held = setup.get();
    return {held, [setup = std::move(setup), &steps](Setup*) mutable {
                const quor::WorkPauses pauses([&] { steps.rest(); });
                setup.reset();
            }};
}

/// True if the document contains references to control characters that XML doesn't allow. This program reads
/// them, but strict parsers refuse the document.
bool holdsControlCharacters(std::string_view document) {
    constexpr std::string_view reference = "&#x";
    for (size_t at = document.find(reference); at != std::string_view::npos;
         at = document.find(reference, at + 1)) {
        const std::string_view digits = document.substr(at + reference.size(), 3);
        const bool isLineBreakOrTab =
            digits.starts_with("9;") || digits.starts_with("A;") || digits.starts_with("D;");
        if (digits.find(';') == 1 ? !isLineBreakOrTab : digits.starts_with('1') && digits.ends_with(';'))
            return true;
    }
    return false;
}

template <class Load>
ImportedSetup collectingFailure(Load load) {
    ImportedSetup result;
    try {
        result.setup = load(result.messages);
    } catch (const quor::OperationAbortedException&) {
        throw;
    } catch (const std::exception& error) {
        result.messages.push_back({quor::logging::Level::Error, String(error.what())});
    }
    return result;
}

} // namespace

TransferLog writeDisplaySetupXml(Setup& setup, const String& path, const TransferProgress& progress) {
    if (!findDisplayTypeById(setup.getDisplayType().id))
        throw quor::Exception(translate("Unknown display type"));
    if (setup.getSetupKind() != Setup::Kind::Display)
        throw quor::Exception(translate("Only a setup that can be edited can be exported as XML."));

    const Setup& defaults = *setup.getDefaultSetup();
    TransferLog unheard, messages;
    TransferSteps steps(progress);
    std::shared_ptr<Setup> made;
    XmlRehearsal rehearsal;
    quor::ArchiveXmlDoc trial(ArchiveMode::Load);
    const size_t count = countSteps(setup);
    steps.beginPart(0.2, count);
    const std::string draft = writeDocument(setup, path, defaults, rehearsal, unheard, steps);
    steps.onWorker([&](quor::WorkProgress&) { trial.parseBytes(draft); });
    steps.beginPart(0.8, 2 * count);
    {
        const quor::WorkPauses pauses([&] { steps.rest(); });
        made = goingInSteps(readDocument(trial, &rehearsal, unheard, steps), steps);
    }
    rehearsal.isOver = true;

    steps.beginPart(1, count);
    const std::string document = writeDocument(setup, path, defaults, rehearsal, messages, steps);
    const bool isStrict = steps.onWorker([&](quor::WorkProgress& running) {
        const bool holdsAny = holdsControlCharacters(document);
        quor::ReplacingFileStream file(path);
        file.write(document.data(), std::ssize(document));
        running.throwIfCancelled();
        file.commit();
        return !holdsAny;
    });
    if (!isStrict)
        messages.push_back(
            {quor::logging::Level::Warning,
             translate("Some texts hold control characters. Other programs may refuse the file.")});
    return messages;
}

ImportedSetup readDisplaySetupXml(const String& path, const TransferProgress& progress) {
    return collectingFailure([&](TransferLog& messages) {
        std::unique_ptr<quor::ArchiveXmlDoc> document;
        TransferSteps steps(progress);
        const size_t count = steps.onWorker([&](quor::WorkProgress&) {
            document = std::make_unique<quor::ArchiveXmlDoc>(path, ArchiveMode::Load);
            return progress ? countSteps(quor::readFileBytes(path)) : 0;
        });
        steps.beginPart(1, count);
        const quor::WorkPauses pauses([&] { steps.rest(); });
        std::shared_ptr<Setup> setup = readDocument(*document, nullptr, messages, steps);
        SetupCheckModel& checks = setup->getSetupCheck();
        checks.setLive(true);
        runStartupChecks(checks);
        steps.next();
        runOrphanChecks(checks);
        steps.next();
        runSetupCheck(checks, SetupCheckKind::Gauges);
        dropGaugeProperties(*setup, steps);
        return setup;
    });
}

ImportedSetup loadSetupForImport(const String& path, const TransferProgress& progress) {
    if (quor::hasExtension(path, "xml")) return readDisplaySetupXml(path, progress);
    return collectingFailure([&](TransferLog&) { return Setup::openShared(path); });
}
