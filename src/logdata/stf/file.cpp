/*
 * Joins the store of a log file with the channels, sensors, maths and notes that are made from it.
 * open() replaces the session, checks the access list and calls load(), which reads the setup,
 * binds the samples and brings the notes up to date. Channels know their items by bookmarks, so an
 * edit changes a list as well as the store, and keeps the bookmark in step. loggerType must agree
 * with the type of the log's item, as logItem() searches by it. The information for maths is
 * cached, and append(), deleteItem() and readSetup() drop it.
 */
#include "logdata/stf/file.h"

#include <algorithm>

#include "ecu/calibration/calibration_reader.h"
#include "ecu/model/qin.h"
#include "framework/base/exception.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "logdata/stf/item_fields.h"
#include "logdata/stf/log_keys.h"
#include "logdata/stf/setup_reader.h"
#include "maths/built_in_functions.h"
#include "setup/store/ids.h"
#include "setup/store/velmora_error.h"

namespace qtr::stf {

using quor::RCPtr;
using quor::String;
using quor::translate;
using Velmora5::ItemHandle;

namespace {

/// Returns null for loggers whose conditions can't use the beacon.
std::shared_ptr<LogChannelInfo> makeBeaconChannel(uint16_t loggerType) {
    constexpr std::pair<uint16_t, const char*> names[] = {{EQUIP_XQ1, "XQ1 BEACON"},
                                                          {EQUIP_XQ2, "XQ2 BEACON"},
                                                          {EQUIP_XQ3, "XQ3 BEACON"},
                                                          {EQUIP_TRIXQ3, "TRIXQ3 BEACON"}};
    const auto found = std::ranges::find(names, loggerType, &std::pair<uint16_t, const char*>::first);
    if (found == std::end(names)) return nullptr;
    const auto channel = std::make_shared<LogChannelInfo>();
    channel->name = found->second;
    return channel;
}

/// Throws if the file's access list needs a newer version of the program: this version can't know who may
/// read the file.
void requireKnownAccessList(const Velmora5::Session& session) {
    // A missing list or value counts as 0 and passes; any other number is refused.
    const ItemHandle list = Velmora5::getItemAt(session.root(), TID_ACL, 0);
    if (Velmora5::getValueOr<uint16_t>(list, VID_MIN_API_VERSION, 0) != 0)
        throw quor::Exception(translate("This file can only be opened with a more recent version of %0")
                                  .arg(quor::product::title));
}

} // namespace

File::File() : LogFacts{.loggerType = EQUIP_XQ1}, units(std::make_shared<quor::units::UnitSystem>()) {
    LogKeys::ofProgram();
    notes.setCreatedNow();
    openSession.close();
}

File::~File() = default;

// ---- Files

uint32_t File::openStore(Velmora5::Session& session, const String& path, Velmora5::FileReading reading) {
    // The structures below only hold pointers, so the name, the password and the options must live
    // until session.open() returns.
    const std::string name = path.toUtf8(), &passPhrase = LogKeys::ofProgram().passPhrase;
    const VM5_FileOption password{VM5_OPTION_PASSWORD, uint32_t(passPhrase.size()), passPhrase.data()};
    const VM5_FileOptions fileOptions{1, &password};
    VM5_FileParams parameters{.flags = VM5_FILE_NAME, .source = name.c_str(), .options = &fileOptions};
    // When bytes are read as needed, the file has to stay open after this call.
    if (reading == Velmora5::FileReading::AsNeeded) parameters.flags |= VM5_FILE_KEEP_OPEN;
    return session.open(parameters);
}

void File::open(const String& path, Velmora5::FileReading reading) {
    // Gives up the earlier log first, so it is gone even if the new file can't be opened.
    reset();
    if (openStore(openSession, path, reading) != VM5_ERROR_NONE)
        throw quor::Exception(openSession.lastErrorString());
    try {
        requireKnownAccessList(openSession);
    } catch (const quor::Exception&) {
        close();
        throw;
    }
    enciphered = VM5_fileType(openSession.handle()) == VM5_FILE_TYPE_ENCIPHERED;
    filePath = path;
    load();
}

void File::readSetup() {
    const ItemHandle item = findLogItem(openSession.root());
    if (!item) throw quor::Exception(translate("Invalid log file format."));
    // Sets all facts but the type back to their defaults, so that nothing of an earlier log
    // remains where this one has no value.
    static_cast<LogFacts&>(*this) = {.loggerType = VM5_getTid(item, nullptr)};
    adoptLoggerType(loggerType);
    const SetupItemAdaptor log(item);
    ItemFields fields = ItemFields::reading(log);
    logFields(fields, *this);
    applicationId =
        SetupItemAdaptor(openSession.root()).getItem(TID_APP_ACCESS, 0).getUtf8String(VID_UUID_STR);
    if (const SetupItemAdaptor ecu = log.getItem(TID_ECU_NAME, 0)) {
        ecuIdentity = quorcom::identityOfItem(ecu.storeItem());
        isDisplayLog = loggerType == EQUIP_JW24;
    }
    // The cached information may still list the channels of an earlier log.
    invalidateMathInfo();
    SetupReader(*this).read();
    lapMarks = LapMarks(item);
    canTransmit = CanTransmitSetup::load(log);
    readNotes();
}

void File::load() {
    readSetup();
    if (runTimeMs == 0) throw quor::Exception(translate("Zero run time"));
    bindSamples(*this);
    // readNotes() has updated the notes before the samples were bound, so the totals are taken
    // again.
    updateNotes();
}

void File::close() {
    // Closing the session deletes the recorded bytes that the sources and time sources refer to.
    for (const RCPtr<Source>& source : sources) source->release();
    timeSources.clear();
    openSession.close();
    enciphered = false;
    runTimeMs = 0;
    filePath.clear();
    notes.setValue("notes/main/dates/created", {});
}

void File::reset() {
    close();
    openSession.reset();
}

void File::moveToRam() {
    if (!openSession.handle()) return;
    if (VM5_moveToRam(openSession.handle()) != VM5_ERROR_NONE) throw VelmoraError(openSession);
    // Sources and time sources refer to the recorded bytes, which the move may have put elsewhere,
    // so all of them must be bound again.
    for (const RCPtr<Source>& source : sources) source->rebind(openSession);
    for (const RCPtr<TimeSource>& times : timeSources) times->rebind(openSession);
}

// ---- The log's item

ItemHandle File::logItem() const {
    const ItemHandle item = Velmora5::getItemAt(openSession.root(), loggerType, 0);
    return item && !VM5_isItemDetached(item) ? item : nullptr;
}

ItemHandle File::makeLogItem() {
    // A closed session has no store; reset() gives it one, so that there is a root to append to.
    if (!openSession.handle()) openSession.reset();
    return Velmora5::firstOrAppend(openSession.root(), loggerType);
}

ItemHandle File::findLogItem(ItemHandle root) {
    constexpr uint16_t firstLogger = 1, lastLogger = EQUIP_ECU_LOGGER;
    // The lowest type that has an item wins. EQUIP_EXTERNAL is passed over, since its item holds
    // sources, not the log.
    for (uint16_t type = firstLogger; type <= lastLogger; ++type) {
        const ItemHandle item = type == EQUIP_EXTERNAL ? nullptr : Velmora5::getItemAt(root, type, 0);
        if (item && !VM5_isItemDetached(item)) return item;
    }
    return nullptr;
}

void File::setLoggerType(uint16_t type) {
    const ItemHandle item = type == loggerType ? nullptr : logItem();
    if (!item) return adoptLoggerType(type);
    // logItem() searches by loggerType, so the item's type and loggerType have to agree; if the
    // store refuses, loggerType stays as it was.
    if (VM5_changeTid(item, type) != VM5_ERROR_NONE) throw VelmoraError(openSession);
    loggerType = type;
}

void File::adoptLoggerType(uint16_t type) {
    loggerType = type;
    beaconChannel = makeBeaconChannel(type);
}

// ---- Look-ups

Output* File::findOutput(const String& name) const {
    const auto found =
        std::ranges::find(outputs, name, [](const auto& output) { return output->info->name; });
    return found == outputs.end() ? nullptr : found->get();
}

Channel* File::channelOfItem(ItemHandle item) const {
    // A null item must match nothing: channels without an item return null too, and one of them
    // would be found.
    const auto isIts = [&](const auto& channel) { return item && channel->item(openSession) == item; };
    if (const auto output = std::ranges::find_if(outputs, isIts); output != outputs.end())
        return output->get();
    const auto source = std::ranges::find_if(sources, isIts);
    return source == sources.end() ? nullptr : source->get();
}

Channel* File::channelOfInfo(const LogChannelInfo& info) const {
    // Compares addresses, so a copy of a channel's information isn't found.
    const auto isIts = [&](const auto& channel) { return channel->info.get() == &info; };
    if (const auto output = std::ranges::find_if(outputs, isIts); output != outputs.end())
        return output->get();
    const auto source = std::ranges::find_if(sources, isIts);
    return source == sources.end() ? nullptr : source->get();
}

// ---- Edits

void File::addSource(const std::shared_ptr<LogChannelInfo>& info) {
    sources.push_back(new Source(info));
    // Once the log has an item, a display logger's sources are kept beside it, below
    // EQUIP_EXTERNAL; those of other loggers are in the log's item.
    const ItemHandle parent = isDisplayLogger(loggerType) && logItem()
                                  ? Velmora5::firstOrAppend(openSession.root(), EQUIP_EXTERNAL)
                                  : logItem();
    info->place.bookmark = append(parent, TID_SOURCE);
}

void File::addOutput(const std::shared_ptr<LogChannelInfo>& info) {
    outputs.push_back(new Output(info));
    info->place.bookmark = append(logItem(), TID_OUTPUT);
}

void File::addSensor(const RCPtr<LogSensorInfo>& sensor) {
    sensors.push_back(sensor);
    // A sensor of the kind None is listed, but gets no item.
    if (sensor->kind() != LogSensorInfo::Kind::None) sensor->bookmark.number = append(logItem(), sensor->tid);
}

void File::addMathChannel(const std::shared_ptr<LogChannelInfo>& info) {
    // No item is made if maths refuses the channel.
    if (maths.addChannel(info)) info->place.bookmark = append(logItem(), TID_MATHS);
}

void File::removeSource(const LogChannelInfo& info) {
    const auto found =
        std::ranges::find(sources, &info, [](const auto& source) { return source->info.get(); });
    if (found == sources.end()) return;
    // Holds the source, which could otherwise be destroyed by erase() while it is still needed
    // below.
    const RCPtr<Source> source = *found;
    sources.erase(found);
    detachOutputsOf(*source);
    deleteItem(source->dataBookmark);
    deleteItem(source->info->place.bookmark);
}

void File::removeOutput(const LogChannelInfo& info) {
    const auto found =
        std::ranges::find(outputs, &info, [](const auto& output) { return output->info.get(); });
    if (found == outputs.end()) return;
    const RCPtr<Output> output = *found;
    outputs.erase(found);
    // Cuts both sides: first the link to the channel that this output reads, then the links of the
    // outputs that read it.
    output->setUpstream(nullptr);
    detachOutputsOf(*output);
    deleteItem(output->info->place.bookmark);
}

void File::removeMathChannel(const std::shared_ptr<LogChannelInfo>& info) {
    if (!maths.containsChannel(info)) return;
    maths.removeChannel(info);
    deleteItem(info->place.bookmark);
}

void File::clearData() {
    hasData = false;
    runTimeMs = 0;
    for (const RCPtr<Source>& source : sources) source->release();
    const ItemHandle item = logItem();
    if (!item) return;
    VM5_deleteValue(item, VID_RUNTIME);
    VM5_deleteItems(item, TID_DATA);
}

int32_t File::append(ItemHandle parent, uint16_t tid) {
    invalidateMathInfo();
    const ItemHandle item = Velmora5::appendItem(parent, tid);
    // If the store gives no item, the result is -1, which findBookmarked() treats as no bookmark.
    return item ? VM5_createBookmark(item) : -1;
}

void File::detachOutputsOf(const Channel& channel) {
    if (channel.info->derived.empty()) return;
    for (const RCPtr<Output>& output : outputs)
        if (output->upstream() == &channel) output->setUpstream(nullptr);
}

// Takes the bookmark by reference and sets it to -1, so a second call deletes nothing.
void File::deleteItem(int32_t& bookmark) {
    invalidateMathInfo();
    if (const ItemHandle item = findBookmarked(openSession, bookmark)) VM5_deleteItem(item);
    bookmark = -1;
}

// ---- Notes

void File::readNotes() {
    const SetupItemAdaptor text = SetupItemAdaptor(openSession.root()).getItem(TID_NOTES, 0);
    // The item for notes holds the free text, and an item of the same type inside it holds the
    // structured notes.
    freeNotes = text.getString(VID_LONG_VARSTR);
    notes.fromText(text.getItem(TID_NOTES, 0).getString(VID_LONG_VARSTR));
    notes.buildSkeleton();
    updateNotes();
}

void File::updateNotes() {
    notes.setRunTime(runTime());
    notes.setTotalSamples(totalSamples());
    if (!isEcuLog && !isDisplayLog && !isImported) return notes.setLoggerType(loggerType);
    if (isEcuLog)
        notes.setLoggerType(EQUIP_EMS);
    else
        notes.setLoggerTypeText(isDisplayLog ? translate("Display Logger") : translate("Imported Data"));
    // A name or version that is already in the notes has priority over that of the ECU.
    if (notes.loggerName().empty()) notes.setLoggerName(ecuIdentity.name());
    if (notes.loggerVersion().empty()) notes.setLoggerVersion(ecuIdentity.versionText());
}

// ---- Information on the log

uint64_t File::totalSamples() const {
    // Outputs aren't counted, as their samples come from the sources.
    uint64_t total = 0;
    for (const RCPtr<Source>& source : sources) total += source->sampleCount();
    return total;
}

std::shared_ptr<const MathInfo> File::getMathInfo() const {
    // The result is shared and constant, so callers may keep it; a later edit only makes the next
    // call build a new one.
    if (mathInfo) return mathInfo;
    const auto info = std::make_shared<MathInfo>();
    info->constants = builtInConstants();
    // A pointer that owns nothing: it refers to the built-in functions without ever deleting them.
    info->functions = {std::shared_ptr<void>(), &builtInFunctions()};
    info->units = units;
    for (const RCPtr<Output>& output : outputs)
        info->channels.push_back({output->info->name, output->info->units()});
    for (const auto& channel : maths.channels) info->channels.push_back({channel->name, channel->units()});
    mathInfo = info;
    return info;
}

} // namespace qtr::stf
