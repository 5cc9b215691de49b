#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "ecu/archive/data_ref.h"
#include "ecu/model/ecu_raw.h"
#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/tagged_number.h"
#include "framework/models/settings.h"

namespace quor {
class Stream;
}
namespace quor::parsers {
class Reporter;
}

namespace quorcom {

class A2DPinModel;
class Calibration;
class CalibrationAspect;
class ComType;
class Dimensions;
class EcuDefExtension;
class EcuObject;
class LogMap;
class MetaObject;
class NotificationService;
class OutPinModel;
class PinTable;
class PwmPinModel;
class Qin;
class SwitchModel;
enum class PinKind;

/// An object that is notified before every `readRaw`.
class ReadObserver {
  public:
    virtual void onRead(const DataRef& range, bool isInRegion) = 0;

  protected:
    ~ReadObserver() = default;
};

/// The data for one definition: the bytes of the ECU's memory with their states, and additional data such as
/// notes and log maps. The functions for additional data do nothing unless a derived class implements them.
/// Use a calibration only in the thread of its definition.
class ICalibration : public quor::RefCountedGuardedObject, public quor::ISettings {
  public:
    enum class SaveStatus { Saved = 0, ReadOnly = 3, Failed = 4, NoFile = 5, NotSupported = 10 };
    struct ReferenceRaw {
        EcuRaw raw;
        bool isValid = false;
    };
    struct LogMapCell {
        float value = 0;
        int32_t weight = 0;
        ByteState state = keepState;
    };
    using Changes = std::vector<DataRef>;
    using OutputName = std::pair<quor::String, quor::String>;
    using SystemConstants = std::unordered_map<std::string, std::string>;
    /// A function that gets each raw number before it is written. It returns the number to write, or nothing
    /// to refuse the write.
    using Validator = std::function<std::optional<quor::TaggedNumber>(
        const quor::TaggedNumber& raw, const MetaObject& object, const Dimensions& position)>;

    ~ICalibration() override;
    ICalibration& operator=(const ICalibration&) = delete;

    /// Emitted by the destructor. Slots may only use the address of the calibration.
    quor::Signal<ICalibration*> destroyed;
    /// The first is emitted after changes within the definition's regions, the second after all others.
    quor::Signal<const Changes&> regionValuesChanged, otherValuesChanged;
    /// Emitted after each of the two signals above. An empty list means that anything may have changed.
    quor::Signal<const Changes&> valuesChanged;
    /// Emitted with the indexes of the cell on the two axes, or with -1 and -1 for all cells.
    quor::Signal<const LogMap*, int, int> logMapCellChanged;
    /// Emitted when `setNotes` or `setValue` changes something.
    quor::Signal<ICalibration*> propertiesChanged;
    quor::Signal<> runtimeFunctionsChanged;
    /// Emit this after a change outside the calibration that affects how it is shown.
    quor::Signal<> externalChange;

    /// For any use by the calibration's owner. Copies get the same pointer.
    void* userData = nullptr;

    /// Returns a number that no other calibration of this process ever has.
    uint64_t number() const { return ownNumber; }
    /// Returns a number that grows with each change of the bytes.
    uint64_t changeCounter() const { return changes; }
    const Validator& validator() const { return writeValidator; }
    void setValidator(Validator validator) { writeValidator = std::move(validator); }

    virtual Qin* definition() const = 0;

    // Bytes, in the order of their addresses. Functions with EcuRaw throw std::domain_error for more than 8
    // bytes.

    /// The result has the size 0 if there is no data.
    virtual Reading<EcuRaw> readRaw(const DataRef& range) const = 0;
    /// Returns the bytes as they were loaded, without later changes.
    virtual ReferenceRaw readReferenceRaw(const DataRef& range) const = 0;
    /// Changes only the bits of the mask, see `EcuRaw::merged`.
    virtual bool writeRawMasked(const DataRef& range, const EcuRaw& value, const EcuRaw& mask,
                                ByteState state) = 0;
    /// Each buffer must have the size of the range. A buffer that isn't needed may be empty.
    virtual bool readBytes(const DataRef& range, std::span<uint8_t> bytes,
                           std::span<ByteState> states) const = 0;
    virtual bool writeBytes(const DataRef& range, std::span<const uint8_t> bytes, ByteState state) = 0;
    virtual bool writeBytes(const DataRef& range, std::span<const uint8_t> bytes,
                            std::span<const ByteState> states) = 0;
    virtual void setAllStates(ByteState) {}
    virtual void addReadObserver(ReadObserver&) {}
    virtual void removeReadObserver(ReadObserver&) {}
    /// Returns a SHA-256 digest of the data in hexadecimal digits.
    virtual std::string dataDigest() const { return {}; }

    // Changes. Those between `beginChanges` and `endChanges` are announced together. The calls may be nested.

    virtual void beginChanges() {}
    virtual void endChanges() {}
    virtual void noteChanged(const DataRef&) {}
    virtual void announceAllValues() {}
    virtual NotificationService* notificationService() { return nullptr; }
    virtual std::vector<const EcuObject*> objectsAt(const DataRef&) const { return {}; }
    virtual std::vector<const EcuObject*> modifiedObjects() const { return {}; }
    virtual std::vector<const EcuObject*> objectsWithState(ByteState) const { return {}; }

    // The checksums of regions.

    virtual std::optional<uint32_t> regionChecksum(int /*regionIndex*/) const { return {}; }
    virtual bool checksumsValid() const { return true; }
    virtual void updateChecksums() {}

    // Files.

    virtual SaveStatus saveToFile(const quor::String&, quor::parsers::Reporter*) {
        return SaveStatus::NotSupported;
    }
    virtual SaveStatus saveToBuffer(quor::Stream&, quor::parsers::Reporter*) {
        return SaveStatus::NotSupported;
    }
    /// Returns a name for the source from which the calibration was loaded.
    virtual quor::String text() const { return {}; }
    virtual void setText(const quor::String&) {}
    virtual quor::String notes() const { return {}; }
    virtual bool setNotes(const quor::String&) { return false; }
    virtual const CalibrationAspect* aspect() const { return nullptr; }

    // The cells of log maps, by their indexes on the two axes. The functions for targets throw an Exception
    // if a map holds the targets.

    virtual std::optional<LogMapCell> getLogMapCell(const LogMap&, int, int) const { return {}; }
    virtual std::optional<quor::TaggedNumber> getLogMapTarget(const LogMap&, int, int) const { return {}; }
    virtual std::optional<uint32_t> getLogMapModValue(const LogMap&, int, int) const { return {}; }
    virtual bool setLogMapCell(const LogMap&, int, int, const LogMapCell&) { return false; }
    virtual bool setLogMapTarget(const LogMap&, int, int, const quor::TaggedNumber&) { return false; }
    virtual bool setLogMapModValue(const LogMap&, int, int, uint32_t) { return false; }

    // Settings of the user.

    virtual quor::String userScalarText() const { return {}; }
    virtual void setUserScalarText(const quor::String&) {}
    /// Resets the definition's user scalars. Only those that depend on an option stay active.
    virtual void resetUserScalars() {}
    virtual size_t outputNameCount() const { return 0; }
    virtual OutputName outputNameAt(size_t) const { return {}; }
    virtual quor::String outputName(const quor::String& /*name*/) const { return {}; }
    virtual void setOutputName(const quor::String& /*name*/, const quor::String& /*value*/) {}
    virtual void removeOutputName(const quor::String& /*name*/) {}
    virtual void clearOutputNames() {}
    // These throw an Exception if the class has no settings.
    bool setValue(const quor::String& key, const quor::Variant& value) override;
    quor::Variant getValue(const quor::String& key, const quor::Variant& defaultValue) const override;
    void removeValue(const quor::String& key) override;

    // Data from the extensions of the definition.

    virtual std::shared_ptr<EcuDefExtension> extension() const { return nullptr; }
    /// True if an extension says that the object selects pins of this kind.
    virtual bool extensionNamesPin(PinKind, const ComType&) const { return false; }
    /// Returns one of the four models below.
    virtual const PinTable* pinTable(PinKind) const { return nullptr; }
    virtual const SwitchModel* switchModel() const { return nullptr; }
    virtual const PwmPinModel* pwmModel() const { return nullptr; }
    virtual const OutPinModel* outModel() const { return nullptr; }
    virtual const A2DPinModel* a2dModel() const { return nullptr; }
    virtual const SystemConstants& systemConstants() const;
    std::optional<std::string> systemConstant(const std::string& name) const;

  protected:
    ICalibration();
    /// The signals of a copy have no slots.
    ICalibration(const ICalibration& other);

    /// Call this after every change, before the change is announced.
    void countChange() { ++changes; }

  private:
    const uint64_t ownNumber;
    uint64_t changes = 1;
    Validator writeValidator;
};

} // namespace quorcom
