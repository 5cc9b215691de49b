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

/// Hears of every `readRaw` before it happens.
class ReadObserver {
  public:
    virtual void onRead(const DataRef& range, bool isInRegion) = 0;

  protected:
    ~ReadObserver() = default;
};

/// The data for one definition: the bytes of the ECU's memory with their states, and what is kept beside
/// them. Every calibration has the bytes. Of the rest it has nothing, and takes nothing, unless its class
/// says so. It belongs to the thread of its definition.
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
    /// Sees each raw number before it is written, and answers the one to write, or nothing to refuse it.
    using Validator = std::function<std::optional<quor::TaggedNumber>(
        const quor::TaggedNumber& raw, const MetaObject& object, const Dimensions& position)>;

    ~ICalibration() override;
    ICalibration& operator=(const ICalibration&) = delete;

    /// Only its address is of use by then. What a slot throws is dropped.
    quor::Signal<ICalibration*> destroyed;
    /// Bytes within the definition's regions, and bytes elsewhere.
    quor::Signal<const Changes&> regionValuesChanged, otherValuesChanged;
    /// After each of those two. An empty list means that anything may have changed.
    quor::Signal<const Changes&> valuesChanged;
    /// With a row and a column, or -1 and -1 for all cells.
    quor::Signal<const LogMap*, int, int> logMapCellChanged;
    /// Its notes or a setting.
    quor::Signal<ICalibration*> propertiesChanged;
    quor::Signal<> runtimeFunctionsChanged;
    /// For whoever changes something beside the calibration that those who show it depend on.
    quor::Signal<> externalChange;

    /// Its owner's business; copies get it too.
    void* userData = nullptr;

    /// Belongs to no other calibration of the process, now or later.
    uint64_t number() const { return ownNumber; }
    /// Grows with every change, as soon as that is made.
    uint64_t changeCounter() const { return changes; }
    const Validator& validator() const { return writeValidator; }
    void setValidator(Validator validator) { writeValidator = std::move(validator); }

    virtual Qin* definition() const = 0;

    // Bytes, in the order of their addresses. The raw forms throw std::domain_error for more than 8.

    /// Of size 0 where it has no data.
    virtual Reading<EcuRaw> readRaw(const DataRef& range) const = 0;
    /// The bytes as they were loaded.
    virtual ReferenceRaw readReferenceRaw(const DataRef& range) const = 0;
    /// Writes what `EcuRaw::merged` gives.
    virtual bool writeRawMasked(const DataRef& range, const EcuRaw& value, const EcuRaw& mask,
                                ByteState state) = 0;
    /// Each buffer has the size of the range, or is empty when it isn't wanted.
    virtual bool readBytes(const DataRef& range, std::span<uint8_t> bytes,
                           std::span<ByteState> states) const = 0;
    virtual bool writeBytes(const DataRef& range, std::span<const uint8_t> bytes, ByteState state) = 0;
    virtual bool writeBytes(const DataRef& range, std::span<const uint8_t> bytes,
                            std::span<const ByteState> states) = 0;
    virtual void setAllStates(ByteState) {}
    virtual void addReadObserver(ReadObserver&) {}
    virtual void removeReadObserver(ReadObserver&) {}
    /// The SHA-256 of all bytes and states, in hexadecimal digits.
    virtual std::string dataDigest() const { return {}; }

    // Changes. Those between a beginning and its end, which nest, are announced together.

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

    // Its file.

    virtual SaveStatus saveToFile(const quor::String&, quor::parsers::Reporter*) {
        return SaveStatus::NotSupported;
    }
    virtual SaveStatus saveToBuffer(quor::Stream&, quor::parsers::Reporter*) {
        return SaveStatus::NotSupported;
    }
    /// Where it was loaded from.
    virtual quor::String text() const { return {}; }
    virtual void setText(const quor::String&) {}
    virtual quor::String notes() const { return {}; }
    virtual bool setNotes(const quor::String&) { return false; }
    virtual const CalibrationAspect* aspect() const { return nullptr; }

    // The cells of log maps, by their indexes on the two axes. Both forms for targets throw an Exception for
    // a log map whose targets are the values of a map.

    virtual std::optional<LogMapCell> getLogMapCell(const LogMap&, int, int) const { return {}; }
    virtual std::optional<quor::TaggedNumber> getLogMapTarget(const LogMap&, int, int) const { return {}; }
    virtual std::optional<uint32_t> getLogMapModValue(const LogMap&, int, int) const { return {}; }
    virtual bool setLogMapCell(const LogMap&, int, int, const LogMapCell&) { return false; }
    virtual bool setLogMapTarget(const LogMap&, int, int, const quor::TaggedNumber&) { return false; }
    virtual bool setLogMapModValue(const LogMap&, int, int, uint32_t) { return false; }

    // What its user has set.

    virtual quor::String userScalarText() const { return {}; }
    virtual void setUserScalarText(const quor::String&) {}
    /// Gives the definition's user scalars the settings that are kept here.
    virtual void applyUserScalarSettings() {}
    virtual size_t outputNameCount() const { return 0; }
    virtual OutputName outputNameAt(size_t) const { return {}; }
    virtual quor::String outputName(const quor::String& /*name*/) const { return {}; }
    virtual void setOutputName(const quor::String& /*name*/, const quor::String& /*value*/) {}
    virtual void removeOutputName(const quor::String& /*name*/) {}
    virtual void clearOutputNames() {}
    // A calibration without settings throws an Exception.
    bool setValue(const quor::String& key, const quor::Variant& value) override;
    quor::Variant getValue(const quor::String& key, const quor::Variant& defaultValue) const override;
    void removeValue(const quor::String& key) override;

    // What the extensions of its definition add.

    virtual std::shared_ptr<EcuDefExtension> extension() const { return nullptr; }
    /// Whether an extension lists the object among those that select such pins.
    virtual bool extensionNamesPin(PinKind, const ComType&) const { return false; }
    /// One of the four models below, by which objects show and read the numbers of pins.
    virtual const PinTable* pinTable(PinKind) const { return nullptr; }
    virtual const SwitchModel* switchModel() const { return nullptr; }
    virtual const PwmPinModel* pwmModel() const { return nullptr; }
    virtual const OutPinModel* outModel() const { return nullptr; }
    virtual const A2DPinModel* a2dModel() const { return nullptr; }
    virtual const SystemConstants& systemConstants() const;
    std::optional<std::string> systemConstant(const std::string& name) const;

  protected:
    ICalibration();
    /// Nobody listens to a copy yet.
    ICalibration(const ICalibration& other);

    /// To be called for every change, wherever it lies, and before it is announced.
    void countChange() { ++changes; }

  private:
    const uint64_t ownNumber;
    uint64_t changes = 1;
    Validator writeValidator;
};

} // namespace quorcom
