/*
 * Holds the values that belong to one definition: its bytes, the cells of its log maps and the
 * settings of the user. Writes go to the byte memory, and changed ranges collect in two pending
 * lists until no batch is open. Flushing hands them to the registered callbacks and then to the
 * signals, and lets the runtime functions react, whose own changes follow in a second pass. Slots
 * may destroy the calibration, so the code checks a guard after emitting before it touches members
 * again. Constructors and loading end by rebuilding the extension, which depends on the definition
 * and the kept settings.
 */
#include "ecu/calibration/calibration.h"

#include <algorithm>

#include "ecu/calibration/calibration_reader.h"
#include "ecu/calibration/calibration_writer.h"
#include "ecu/calibration/change_batch.h"
#include "ecu/calibration/characteristic_snapshot.h"
#include "ecu/calibration/object_queries.h"
#include "ecu/calibration/region_checksum.h"
#include "ecu/extension/a2d_pin_model.h"
#include "ecu/extension/ecu_def_extension.h"
#include "ecu/extension/extension_file_source.h"
#include "ecu/extension/out_pin_model.h"
#include "ecu/extension/pwm_pin_model.h"
#include "ecu/extension/runtime_functions.h"
#include "ecu/extension/switch_model.h"
#include "ecu/model/com_type.h"
#include "ecu/model/log_map.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"
#include "ecu/model/user_scalar.h"
#include "framework/base/paths.h"
#include "framework/serial/streams/stream.h"
#include "framework/services/files.h"
#include "setup/store/session.h"
#include "setup/store/velmora_error.h"

namespace quorcom {

namespace {

// Callers look up the cell first, so a cell that doesn't exist gives an empty or false result, and
// only an existing cell of a mapped log map throws.
void requireOwnTargets(const LogMap& logMap, const char* operation) {
    if (logMap.getTarget().targetMap())
        throw quor::Exception(String(operation) + " not supported for mapped logmaps");
}

} // namespace

Calibration::Calibration(quor::RefCountedGuardedPtr<Qin> definition)
    : qin(std::move(definition)), bytes(qin.get()) {
    // Switches on the objects that functions of the definition's former calibration have switched off.
    if (qin && qin->calibration())
        for (EcuObject* const object : qin->dataObjectList()) object->setActive(true);
    // Has to follow the check above, which needs to see the former calibration and not this one.
    if (qin) qin->setCalibration(this);
    logMaps.all();
    rebuildExtension();
}

// The definition is copied too, so the two calibrations don't share objects, and the bytes are
// tied to the new definition. The extension and its functions are built anew instead of being
// copied, as they refer to their own calibration.
Calibration::Calibration(const Calibration& other)
    : ICalibration(other),
      qin(other.qin ? new Qin(*other.qin) : nullptr),
      bytes(other.bytes, qin.get()),
      kept(other.kept),
      sourceName(other.sourceName) {
    if (qin) qin->setCalibration(this);
    logMaps.copyFrom(other.logMaps);
    rebuildExtension();
}

Calibration::~Calibration() = default;

// Bytes.

void Calibration::tellObservers(const DataRef& range) const {
    // Counts with an index and asks for the size each time, because an observer may add another
    // one during the call, which would invalidate iterators.
    for (size_t index = 0; index < readObservers.size(); ++index)
        readObservers[index]->onRead(range, bytes.regions.regionAt(range.startKey()) != nullptr);
}

// Observers hear of this read even if it yields no bytes. `readBytes` doesn't tell them, so code
// that calls it directly has to do so itself where the read matters.
Reading<EcuRaw> Calibration::readRaw(const DataRef& range) const {
    tellObservers(range);
    return bytes.readRaw(range);
}

bool Calibration::readBytes(const DataRef& range, std::span<uint8_t> values,
                            std::span<ByteState> states) const {
    return bytes.readBytes(range, values, states);
}

bool Calibration::writeRawMasked(const DataRef& range, const EcuRaw& value, const EcuRaw& mask,
                                 ByteState state) {
    uint8_t room[EcuRaw::mostBytes] = {};
    const std::span values(room, EcuRaw(0, range.size).size);
    if (mask.size != 0) {
        // The present bytes become part of the result, so this counts as a read. Without a mask
        // they aren't needed, and the merge starts from zeros.
        tellObservers(range);
        // `readRaw` would return no bytes at all if one of them is missing.
        readBytes(range, values, {});
    }
    const EcuRaw merged = EcuRaw::ofBytes(values).merged(value, mask);
    // Takes the number apart from its lowest byte: 0x1234 in two bytes gives 0x34 at place 0 and
    // 0x12 at place 1.
    for (size_t place = 0; place < values.size(); ++place) values[place] = uint8_t(merged.bytes >> 8 * place);
    // A range longer than the merged number is refused before anything is written.
    return merged.size >= range.size && writeBytes(range, values, state);
}

bool Calibration::writeBytes(const DataRef& range, std::span<const uint8_t> values, ByteState state) {
    return write(range, values, {.all = state});
}

bool Calibration::writeBytes(const DataRef& range, std::span<const uint8_t> values,
                             std::span<const ByteState> states) {
    // An empty list of states is passed on, but one that is too short is refused: for a range of 4
    // bytes, 3 states give false.
    return (states.empty() || states.size() >= range.size) && write(range, values, {.each = states});
}

bool Calibration::write(const DataRef& range, std::span<const uint8_t> values, const GivenStates& states) {
    using enum CalibrationMemory::Written;
    const auto written = bytes.writeBytes(range, values, states);
    // Here only states differ, so the change is counted, but no range is announced and the digest
    // stays.
    if (written == StatesOfPages) countChange();
    if (written == Changed) {
        // Has to come before `noteChanged`, which may emit signals at once. A slot that asks for
        // the digest would otherwise get the old one.
        knownDigest.clear();
        noteChanged(range);
    }
    // Writing the values that are already there also counts as success.
    return written != Refused;
}

// Sets the state of every byte and of every log map cell, locked ones included. The bytes are
// announced first, then the log maps.
void Calibration::setAllStates(ByteState state) {
    if (state == keepState) return;
    bytes.setAllStates(state);
    countChange();
    const quor::Guard self(this);
    if (!announce(allRanges(), regionValuesChanged)) return;
    // The signals wait until all states are set, since a slot could change the records during the
    // loop. The guarded pointers skip log maps that an earlier slot has deleted.
    std::vector<quor::GuardedPtr<const LogMap>> changed;
    for (LogMapRecords::Record* const record : logMaps.all()) {
        std::ranges::fill(record->data.states, state);
        changed.push_back(record->logMap);
    }
    for (const auto& logMap : changed)
        if (self.isAlive() && logMap) logMapCellChanged.emit(logMap.get(), -1, -1);
}

// Adding an observer twice has no effect. Only its address is kept, so it has to be removed before
// it is destroyed.
void Calibration::addReadObserver(ReadObserver& observer) {
    if (std::ranges::count(readObservers, &observer) == 0) readObservers.push_back(&observer);
}

void Calibration::removeReadObserver(ReadObserver& observer) {
    std::erase(readObservers, &observer);
}

std::string Calibration::dataDigest() const {
    // An empty text means that the digest isn't known. It is computed on demand and kept until
    // bytes are written or loaded.
    if (knownDigest.empty()) knownDigest = bytes.dataDigest();
    return knownDigest;
}

// Changes.

void Calibration::endChanges() {
    // Batches can be nested: at a depth of 2, the first call only lowers it to 1, and the second
    // delivers what both have gathered.
    if (--changeBatchDepth == 0) flushChanges();
}

// Counts the change at once, even inside a batch, while the announcement waits for the end of the
// batch. Without a definition, every range goes to the other changes.
void Calibration::noteChanged(const DataRef& range) {
    if (range.isEmpty()) return;
    countChange();
    (qin && qin->regionFor(range) ? pendingRegionChanges : pendingOtherChanges).push_back(range);
    if (changeBatchDepth == 0) flushChanges();
}

ICalibration::Changes Calibration::allRanges() const {
    Changes ranges;
    for (const RegionImage& image : bytes.regions)
        if (!image.range.isEmpty()) ranges.push_back(image.range);
    ranges.insert(ranges.end(), bytes.characteristicRanges().begin(), bytes.characteristicRanges().end());
    return ranges;
}

// Doesn't look at the depth of batches: it delivers at once, together with everything that an open
// batch has gathered so far.
void Calibration::announceAllValues() {
    countChange();
    std::ranges::copy(allRanges(), std::back_inserter(pendingRegionChanges));
    flushChanges();
}

// Delivers region changes before the others, and stops as soon as a slot has destroyed this
// object.
void Calibration::flushChanges() {
    if (!deliver(pendingRegionChanges, regionValuesChanged) ||
        !deliver(pendingOtherChanges, otherValuesChanged))
        return;
    // The functions run after the slots have seen the new values. They get the emptied list to
    // fill, so the last call delivers only what was added since the first.
    if (functions && functions->update(&pendingRegionChanges)) countChange();
    deliver(pendingRegionChanges, regionValuesChanged);
}

// Takes the list out before calling anyone, and runs the registered callbacks before the signals.
// False means that this object no longer exists, so the caller must not use its members.
bool Calibration::deliver(Changes& pending, const quor::Signal<const Changes&>& signal) {
    if (pending.empty()) return true;
    // Slots and callbacks may add further changes.
    const Changes changes = std::exchange(pending, {});
    const quor::Guard self(this);
    notifications.dispatch(notifications.collect(changes));
    return self.isAlive() && announce(changes, signal);
}

// Emits the particular signal first and `valuesChanged` second, without running the registered
// callbacks. The result has the same meaning as that of `deliver`.
bool Calibration::announce(const Changes& changes, const quor::Signal<const Changes&>& signal) {
    const quor::Guard self(this);
    signal.emit(changes);
    if (self.isAlive()) valuesChanged.emit(changes);
    return self.isAlive();
}

// Sends an empty list, as settings such as output names have no range of bytes that could be
// named.
void Calibration::announceAnything() {
    countChange();
    announce({}, regionValuesChanged);
}

std::vector<const EcuObject*> Calibration::objectsAt(const DataRef& range) const {
    return dataObjectsAt(*this, range);
}

std::vector<const EcuObject*> Calibration::modifiedObjects() const {
    std::vector<const EcuObject*> objects = objectsIn(*this, bytes.modifiedBytes());
    // The search works with whole bytes. If one bit of a byte was modified, it also finds the
    // fields in the other bits, and these are dropped here.
    std::erase_if(objects, [this](const EcuObject* object) { return isUnchangedBitField(*object, *this); });
    return objects;
}

std::vector<const EcuObject*> Calibration::objectsWithState(ByteState selector) const {
    return objectsIn(*this, bytes.bytesWithState(selector));
}

// Checksums.

std::optional<uint32_t> Calibration::regionChecksum(int regionIndex) const {
    return qin ? computeRegionChecksum(*qin, bytes.regions, regionIndex) : std::nullopt;
}

bool Calibration::checksumsValid() const {
    return !qin || std::ranges::all_of(qin->items<Region>(), [this](const Region& region) {
        // Regions without a checksum pass. If the checksum can't be computed, the region passes
        // only if its stored value is 0xFFFFFFFF.
        return !region.hasChecksum() ||
               region.readCheckValue(this) == regionChecksum(region.index()).value_or(UINT32_MAX);
    });
}

void Calibration::updateChecksums() {
    if (!qin) return;
    // Gathers the changes of all regions, so that they are announced together.
    const ChangeBatch batch(*this);
    for (const Region& region : qin->items<Region>()) {
        const auto value = region.hasChecksum() ? regionChecksum(region.index()) : std::nullopt;
        // Writes only values that differ, so a region that is already right causes no change. A
        // region whose checksum can't be computed keeps its value, and `checksumsValid` may still
        // be false afterwards.
        if (value && region.readCheckValue(this) != *value) region.writeCheckValue(*value, keepState, this);
    }
}

// Files.

bool Calibration::load(const Velmora5::Session& session, quor::StringList& messages) {
    if (!session.root()) return false;
    // Comes before anything is replaced, so if it throws, the present contents stay as they were.
    requireAcceptedVendor(session.root());
    kept = readCalibrationDetails(session.root());
    if (qin) {
        readRegions(session.root(), *qin, bytes.regions, messages);
        // These messages are held back, so that they follow those about regions and log maps.
        const quor::StringList snapshotMessages = readSnapshot(session.root(), *qin, bytes);
        // Loading fills the memory directly and not through `write`, so the digest has to be
        // cleared here.
        knownDigest.clear();
        // Cached sizes of log maps may depend on the old data.
        countChange();
        readLogMaps(session.root(), *this, logMaps, messages);
        messages.insert(messages.end(), snapshotMessages.begin(), snapshotMessages.end());
    }
    // Has to come last, as it reads the definition packages from the details loaded above.
    rebuildExtension();
    return true;
}

// Does the common part of saving; `store` only puts the finished session in its place. Any
// standard exception, also one from `store`, becomes a message and the status Failed.
ICalibration::SaveStatus Calibration::save(quor::parsers::Reporter* reporter,
                                           const std::function<void(const Velmora5::Session&)>& store) {
    quor::StringList messages;
    SaveStatus status = SaveStatus::Saved;
    try {
        // Changes the calibration itself and may emit signals. The new check values stay even if
        // saving fails later.
        updateChecksums();
        const Velmora5::Session session;
        writeCalibration(session.root(), *this, logMaps.all(), messages);
        store(session);
    } catch (const std::exception& error) {
        messages.push_back(error.what());
        status = SaveStatus::Failed;
    }
    // Messages are reported after a successful save too. Without a reporter they are dropped, and
    // only the status tells of a failure.
    for (const String& message : messages)
        if (reporter) reporter->report({quor::parsers::Code::Internal, {}, message.toUtf8()});
    return status;
}

ICalibration::SaveStatus Calibration::saveToFile(const String& path, quor::parsers::Reporter* reporter) {
    // An empty or relative path ends here. Both checks come before `save`, so a refused path
    // leaves the checksums untouched.
    if (!quor::toSystemPath(path).is_absolute()) return SaveStatus::NoFile;
    if (quor::isReadOnlyFile(path)) return SaveStatus::ReadOnly;
    return save(reporter, [&](const Velmora5::Session& session) {
        // Throwing takes the error to the handler in `save`, which reports it.
        if (session.saveFile(path) != VM5_ERROR_NONE) throw VelmoraError(session);
    });
}

ICalibration::SaveStatus Calibration::saveToBuffer(quor::Stream& stream, quor::parsers::Reporter* reporter) {
    return save(reporter, [&](const Velmora5::Session& session) {
        const std::vector<char> file = session.toBytes();
        stream.write(file.data(), std::ssize(file));
    });
}

bool Calibration::setNotes(const String& text) {
    // The exchange stores the new text and returns the former one, so the signal is emitted only
    // if they differ.
    if (std::exchange(kept.notes, text) != text) propertiesChanged.emit(this);
    return true;
}

// Log maps.

std::optional<ICalibration::LogMapCell> Calibration::getLogMapCell(const LogMap& logMap, int first,
                                                                   int second) const {
    const auto place = logMaps.findCell(logMap, first, second);
    if (!place) return std::nullopt;
    // Cells, states, targets and mod values are parallel lists, and one index finds all parts of a
    // cell.
    const auto [value, weight] = place->data.cells[place->index];
    return LogMapCell{value, weight, place->data.states[place->index]};
}

std::optional<TaggedNumber> Calibration::getLogMapTarget(const LogMap& logMap, int first, int second) const {
    const auto place = logMaps.findCell(logMap, first, second);
    if (!place) return std::nullopt;
    requireOwnTargets(logMap, "getLogMapTarget");
    return place->data.targetAt(place->index);
}

std::optional<uint32_t> Calibration::getLogMapModValue(const LogMap& logMap, int first, int second) const {
    const auto place = logMaps.findCell(logMap, first, second);
    return place ? std::optional(place->data.mod[place->index]) : std::nullopt;
}

bool Calibration::setLogMapCell(const LogMap& logMap, int first, int second, const LogMapCell& cell) {
    const auto place = logMaps.findCell(logMap, first, second);
    // A locked cell refuses every change, even a new state that would unlock it.
    if (!place || (place->data.states[place->index] & lockedState)) return false;
    ByteState& state = place->data.states[place->index];
    // Worked out before the assignments below, which overwrite the values it compares with.
    const bool isChanged = cell.value != place->data.cells[place->index].value || cell.state != state;
    place->data.cells[place->index] = {cell.value, cell.weight};
    if (cell.state != keepState) state = cell.state;
    if (isChanged) logMapCellChanged.emit(&logMap, first, second);
    return true;
}

// Emits the signal even if the target was the same before, unlike `setLogMapCell`.
bool Calibration::setLogMapTarget(const LogMap& logMap, int first, int second, const TaggedNumber& number) {
    const auto place = logMaps.findCell(logMap, first, second);
    if (!place) return false;
    requireOwnTargets(logMap, "setLogMapTarget");
    place->data.setTarget(place->index, number);
    logMapCellChanged.emit(&logMap, first, second);
    return true;
}

bool Calibration::setLogMapModValue(const LogMap& logMap, int first, int second, uint32_t value) {
    const auto place = logMaps.findCell(logMap, first, second);
    if (!place) return false;
    place->data.mod[place->index] = value;
    logMapCellChanged.emit(&logMap, first, second);
    return true;
}

// Settings of the user.

void Calibration::setUserScalarText(const String& text) {
    if (std::exchange(kept.userScalarText, text) != text) announceAnything();
}

void Calibration::resetUserScalars() {
    if (!qin) return;
    for (UserScalar& scalar : qin->items<UserScalar>()) {
        UserScalar::Settings settings = scalar.settings();
        // A factor of 1 and an offset of 0 leave a number as it is.
        settings.scale.constant = 1;
        settings.offset.constant = 0;
        settings.fraction = false;
        scalar.units = {};
        scalar.setSettings(settings);
        // Options chosen for scale or offset survive the reset and keep the scalar active. With
        // indexes 2 and -1 it stays on, with -1 and -1 it is switched off.
        scalar.setActive(settings.scale.optionIndex >= 0 || settings.offset.optionIndex >= 0);
    }
}

ICalibration::OutputName Calibration::outputNameAt(size_t index) const {
    // An index past the end gives an empty pair.
    return index < outputNameCount() ? kept.outputNames.pairs()[index] : OutputName();
}

void Calibration::setOutputName(const String& name, const String& value) {
    if (outputName(name) == value) return;
    kept.outputNames.set(name, value);
    announceAnything();
}

void Calibration::removeOutputName(const String& name) {
    if (kept.outputNames.remove(name)) announceAnything();
}

void Calibration::clearOutputNames() {
    // Takes the old list out first, then looks whether it held anything, so clearing an empty list
    // emits nothing.
    if (!std::exchange(kept.outputNames, {}).pairs().empty()) announceAnything();
}

// An empty or null value removes the key. The result tells whether anything changed.
bool Calibration::setValue(const String& key, const quor::Variant& value) {
    const auto known = kept.miscItems.find(key);
    const bool isRemoved = value.isEmpty() || value.isNull();
    // Returns early when an unknown key is to be removed or a known one already has this value.
    if (known == kept.miscItems.end() ? isRemoved : known->second == value) return false;
    quor::Variant copy = value;
    removeValue(key);
    if (!isRemoved) kept.miscItems[key] = std::move(copy);
    propertiesChanged.emit(this);
    return true;
}

quor::Variant Calibration::getValue(const String& key, const quor::Variant& defaultValue) const {
    const auto known = kept.miscItems.find(key);
    return known == kept.miscItems.end() ? defaultValue : known->second;
}

// `setValue` passes through here as well, so setting or removing SYSTEM_CONSTANTS rebuilds the
// constants. Emits no signal itself.
void Calibration::removeValue(const String& key) {
    kept.miscItems.erase(key);
    if (key == "SYSTEM_CONSTANTS") rebuildSystemConstants();
}

// The extension.

void Calibration::rebuildExtension() {
    // Starts from an empty extension and reads the sources of the definition, then those of the
    // program, then the kept packages.
    ownExtension = std::make_shared<EcuDefExtension>(qin.get());
    const auto readAll = [this](const auto& sources) {
        for (const auto& source : sources) ownExtension->readBuffer(source->data, source->path);
    };
    if (qin) readAll(qin->extensionSources);
    if (programExtensions) readAll(programExtensions(*this));
    readAll(kept.definitionPackages);
    // Has to follow the reading, since it takes constants from the extension.
    rebuildSystemConstants();
    ownExtension->attachToDefinition();
    functions = std::make_unique<RuntimeFunctions>(this, *ownExtension, ownExtension->messages);
    // Changes that the functions add here stay pending until the next flush.
    functions->update(&pendingRegionChanges);
    runtimeFunctionsChanged.emit();
}

void Calibration::rebuildSystemConstants() {
    constants.clear();
    if (qin)
        for (const auto& [name, value] : qin->systemConstantPairs())
            constants[name.toUtf8()] = value.toUtf8();
    // Comes after the definition's constants, so the extension wins: if both define the same name,
    // as 1 and as 2, the result is 2.
    for (const auto& constant : ownExtension->systemConstants) constants[constant->id] = constant->value;
}

bool Calibration::extensionNamesPin(PinKind kind, const ComType& object) const {
    return ownExtension && ownExtension->filterFor(kind).matches(object);
}

// Makes the model on the first request and keeps it for its kind. The cast doesn't check the type,
// so each kind has to be requested with the same `Model` everywhere, as the four functions below
// do.
template <class Model>
const Model* Calibration::pinModel(PinKind kind) const {
    quor::RefCountedGuardedPtr<PinModel>& model = pinModels[size_t(kind)];
    // The model only connects to the signals of the calibration, and doesn't change it.
    if (!model) model = new Model(const_cast<Calibration&>(*this));
    return static_cast<const Model*>(model.get());
}

const SwitchModel* Calibration::switchModel() const {
    return pinModel<SwitchModel>(PinKind::SwitchInput);
}

const PwmPinModel* Calibration::pwmModel() const {
    return pinModel<PwmPinModel>(PinKind::PwmSelect);
}

const OutPinModel* Calibration::outModel() const {
    return pinModel<OutPinModel>(PinKind::OutputPin);
}

const A2DPinModel* Calibration::a2dModel() const {
    return pinModel<A2DPinModel>(PinKind::A2dInput);
}

// Every kind other than the three tested gets the A2D model, so a new kind needs its own line
// here.
const PinTable* Calibration::pinTable(PinKind kind) const {
    if (kind == PinKind::SwitchInput) return switchModel();
    if (kind == PinKind::PwmSelect) return pwmModel();
    if (kind == PinKind::OutputPin) return outModel();
    return a2dModel();
}

} // namespace quorcom
