/*
 * Brings knowledge of the ECU into a log. loadEcu() finds the ECU's definition and uses it to open
 * the calibration that is stored in the log: the bytes are cut to their size, deciphered, inflated
 * and parsed. addObjectsInMemory() uses such a definition to give each object in a recorded block
 * of memory an output of its own, which has the block's output as its upstream.
 */
#include "logdata/stf/ecu_outputs.h"

#include "ecu/calibration/calibration.h"
#include "ecu/calibration/calibration_file.h"
#include "ecu/model/com_type.h"
#include "ecu/model/qin.h"
#include "framework/base/exception.h"
#include "framework/services/ciphers.h"
#include "framework/services/compression.h"
#include "framework/units/unit_system.h"
#include "logdata/stf/log_keys.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

namespace qtr::stf {

using quor::RCPtr;
using quor::RefCountedGuardedPtr;
using quorcom::DataRef;
using quorcom::EcuObject;
using quorcom::Qin;

namespace {

// A provider that is set in the file replaces the general search, even if it finds nothing.
RefCountedGuardedPtr<Qin> findDefinition(const File& file) {
    return file.definitionProvider ? file.definitionProvider(file.ecuIdentity)
                                   : quorcom::definitionForIdentity(file.ecuIdentity);
}

/// Returns null if the log has no calibration.
RefCountedGuardedPtr<quorcom::Calibration> loadCalibration(const File& file,
                                                           const RefCountedGuardedPtr<Qin>& definition) {
    constexpr size_t mostBytes = size_t(1) << 28;
    const auto item = Velmora5::getItemAt(file.session().root(), TID_REGION, 0);
    auto bytes = Velmora5::findBytes(item, VID_DATA);
    if (!bytes) return nullptr;
    // Only ever shortens the buffer: 4096 stored bytes with the size 4090 become 4090, but with
    // the size 5000 they stay 4096. Without a size, nothing is left.
    bytes->resize(std::min<size_t>(bytes->size(), Velmora5::getValueOr<uint32_t>(item, VID_DATA_SIZE, 0)));
    const std::string& key = LogKeys::ofProgram().calibrationKey;
    // The span below has a fixed extent, so the key must have exactly this length.
    if (key.size() != quor::Blowfish::keySize) return nullptr;
    const quor::Blowfish cipher(std::span<const uint8_t, quor::Blowfish::keySize>(
        reinterpret_cast<const uint8_t*>(key.data()), key.size()));
    cipher.decryptBuffer({reinterpret_cast<uint8_t*>(bytes->data()), bytes->size()});
    quor::StringList messages; // about data that doesn't fit the definition
    return quorcom::openCalibration(quor::inflateToBuffer({bytes->data(), bytes->size()}, mostBytes),
                                    definition, messages);
}

/// Returns the memory that the digits after "Param_0x" stand for; empty if they are invalid.
DataRef memoryOf(const std::string& digits) {
    if (digits.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos) return {.size = 0};
    // Also refuses an empty string, which passes the check above. At most 8 digits are left, so
    // the number fits into 32 bits and stoul() can't throw.
    if (digits.size() != 4 && digits.size() != 6 && digits.size() != 8) return {.size = 0};
    const auto packed = uint32_t(std::stoul(digits, nullptr, 16));
    return DataRef::fromComCode(digits.size() == 4   ? quor::EcuComCode::from16(uint16_t(packed))
                                : digits.size() == 6 ? quor::EcuComCode::from24(packed)
                                                     : quor::EcuComCode::from32(packed));
}

} // namespace

RefCountedGuardedPtr<Qin> loadEcu(File& file) {
    // An earlier calibration must not stay if the search fails.
    file.calibration = nullptr;
    if (file.ecuIdentity.empty()) return nullptr;
    RefCountedGuardedPtr<Qin> definition;
    try {
        definition = findDefinition(file);
        // The definition is already assigned here, so it is still returned if the calibration
        // can't be loaded.
        if (definition) file.calibration = loadCalibration(file, definition);
    } catch (const quor::OperationAbortedException&) {
        // Handlers are tried in order, so a cancellation has to be caught before the general
        // handler.
        throw;
    } catch (const std::exception&) {
        // Without definition or calibration, the log still shows everything that it has recorded.
    }
    return definition;
}

void addObjectsInMemory(File& file, const RCPtr<Output>& memory, const Qin& definition) {
    constexpr std::string_view prefix = "Param_0x";
    const std::string name = memory->info->name.toUtf8();
    if (!name.starts_with(prefix)) return;
    const DataRef block = memoryOf(name.substr(prefix.size()));
    if (block.isEmpty()) return;
    const std::vector<const EcuObject*> objects = definition.objectsAt(block);
    for (const EcuObject* const object : objects) {
        const RCPtr<LogSensorInfo> sensor =
            new LogSensorInfo({int32_t(block.address), int32_t(block.size)}, *object);
        const auto info = memory->info->cloneBare();
        // The clone is a channel of its own, so it needs a guid that differs from the block's.
        info->guid = quor::Uuid::create();
        info->name = object->displayName(nullptr);
        info->isVisible = true;
        if (const auto* const scaled = dynamic_cast<const quorcom::ComType*>(object))
            info->setSourceUnits(file.units ? file.units->canonicalize(scaled->units) : scaled->units);
        sensor->name += " Generated Scalar";
        info->setSensor(sensor);
        info->rangeFromSensor();

        const RCPtr<Output> output = new Output(info);
        output->setUpstream(memory);
        file.outputs.push_back(output);
        file.sensors.push_back(sensor);
    }
    // A block without objects stays visible and keeps its sensor.
    if (objects.empty()) return;
    memory->keepsStoredSensor = true;
    memory->info->setSensor(nullptr);
    memory->info->isVisible = false;
}

} // namespace qtr::stf
