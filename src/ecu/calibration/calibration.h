#pragma once

#include <array>

#include "ecu/calibration/calibration_details.h"
#include "ecu/calibration/calibration_memory.h"
#include "ecu/calibration/log_map_data.h"
#include "ecu/model/notification_service.h"
#include "framework/base/string_list.h"

namespace Velmora5 {
class Session;
}

namespace quorcom {

class PinModel;
class RuntimeFunctions;

/// The data of one ECU for a definition: everything that a calibration file contains. It becomes the current
/// calibration of the definition, whose objects then show these values.
///
/// Changes are first announced to the receivers that watch the bytes, and then by the signals.
class Calibration final : public ICalibration {
  public:
    using ExtensionTexts = std::vector<std::shared_ptr<const ExtensionFileSource>>;

    /// Returns the program's own extension texts for a calibration.
    static inline std::function<ExtensionTexts(const Calibration&)> programExtensions;

    /// Creates a calibration in which all regions are zero. Without a definition, it has no data.
    explicit Calibration(quor::RefCountedGuardedPtr<Qin> definition);
    /// The copy gets its own copy of the definition.
    Calibration(const Calibration& other);
    ~Calibration() override;

    quor::RefCountedGuardedPtr<Calibration> clone() const { return new Calibration(*this); }
    /// Fills a new calibration from an open file. Data that doesn't fit the definition is skipped and
    /// reported in `messages`. Returns false if no file is open. Throws a CalibrationException for a file of
    /// another maker.
    bool load(const Velmora5::Session& session, quor::StringList& messages);

    const CalibrationMemory& memory() const { return bytes; }
    const CalibrationDetails& details() const { return kept; }
    const RuntimeFunctions& runtimeFunctions() const { return *functions; }

    Qin* definition() const override { return qin.get(); }

    Reading<EcuRaw> readRaw(const DataRef& range) const override;
    ReferenceRaw readReferenceRaw(const DataRef& range) const override {
        return bytes.readReferenceRaw(range);
    }
    bool writeRawMasked(const DataRef& range, const EcuRaw& value, const EcuRaw& mask,
                        ByteState state) override;
    bool readBytes(const DataRef& range, std::span<uint8_t> values,
                   std::span<ByteState> states) const override;
    bool writeBytes(const DataRef& range, std::span<const uint8_t> values, ByteState state) override;
    bool writeBytes(const DataRef& range, std::span<const uint8_t> values,
                    std::span<const ByteState> states) override;
    void setAllStates(ByteState state) override;
    void addReadObserver(ReadObserver& observer) override;
    void removeReadObserver(ReadObserver& observer) override;
    std::string dataDigest() const override;

    void beginChanges() override { ++changeBatchDepth; }
    void endChanges() override;
    void noteChanged(const DataRef& range) override;
    void announceAllValues() override;
    NotificationService* notificationService() override { return &notifications; }
    std::vector<const EcuObject*> objectsAt(const DataRef& range) const override;
    std::vector<const EcuObject*> modifiedObjects() const override;
    std::vector<const EcuObject*> objectsWithState(ByteState selector) const override;

    std::optional<uint32_t> regionChecksum(int regionIndex) const override;
    bool checksumsValid() const override;
    void updateChecksums() override;

    // Saving updates the checksums first. Errors are passed to the reporter, which may be null.

    SaveStatus saveToFile(const quor::String& path, quor::parsers::Reporter* reporter) override;
    SaveStatus saveToBuffer(quor::Stream& stream, quor::parsers::Reporter* reporter) override;
    quor::String text() const override { return sourceName; }
    void setText(const quor::String& text) override { sourceName = text; }
    quor::String notes() const override { return kept.notes; }
    bool setNotes(const quor::String& text) override;
    const CalibrationAspect* aspect() const override { return kept.aspect ? &*kept.aspect : nullptr; }

    std::optional<LogMapCell> getLogMapCell(const LogMap& logMap, int first, int second) const override;
    std::optional<quor::TaggedNumber> getLogMapTarget(const LogMap& logMap, int first,
                                                      int second) const override;
    std::optional<uint32_t> getLogMapModValue(const LogMap& logMap, int first, int second) const override;
    bool setLogMapCell(const LogMap& logMap, int first, int second, const LogMapCell& cell) override;
    bool setLogMapTarget(const LogMap& logMap, int first, int second,
                         const quor::TaggedNumber& number) override;
    bool setLogMapModValue(const LogMap& logMap, int first, int second, uint32_t value) override;

    quor::String userScalarText() const override { return kept.userScalarText; }
    void setUserScalarText(const quor::String& text) override;
    void resetUserScalars() override;
    size_t outputNameCount() const override { return kept.outputNames.pairs().size(); }
    OutputName outputNameAt(size_t index) const override;
    quor::String outputName(const quor::String& name) const override { return kept.outputNames.value(name); }
    void setOutputName(const quor::String& name, const quor::String& value) override;
    void removeOutputName(const quor::String& name) override;
    void clearOutputNames() override;
    bool setValue(const quor::String& key, const quor::Variant& value) override;
    quor::Variant getValue(const quor::String& key, const quor::Variant& defaultValue) const override;
    void removeValue(const quor::String& key) override;

    std::shared_ptr<EcuDefExtension> extension() const override { return ownExtension; }
    bool extensionNamesPin(PinKind kind, const ComType& object) const override;
    const PinTable* pinTable(PinKind kind) const override;
    const SwitchModel* switchModel() const override;
    const PwmPinModel* pwmModel() const override;
    const OutPinModel* outModel() const override;
    const A2DPinModel* a2dModel() const override;
    const SystemConstants& systemConstants() const override { return constants; }

  private:
    void tellObservers(const DataRef& range) const;
    bool write(const DataRef& range, std::span<const uint8_t> values, const GivenStates& states);
    Changes allRanges() const;
    void flushChanges();
    /// These two functions return false if the calibration was destroyed by a slot or a callback.
    bool deliver(Changes& pending, const quor::Signal<const Changes&>& signal);
    bool announce(const Changes& changes, const quor::Signal<const Changes&>& signal);
    void announceAnything();
    SaveStatus save(quor::parsers::Reporter* reporter,
                    const std::function<void(const Velmora5::Session&)>& store);
    void rebuildExtension();
    void rebuildSystemConstants();
    template <class Model>
    const Model* pinModel(PinKind kind) const;

    quor::RefCountedGuardedPtr<Qin> qin;
    CalibrationMemory bytes;
    mutable std::string knownDigest;
    mutable LogMapRecords logMaps{*this};
    CalibrationDetails kept;
    quor::String sourceName;
    std::vector<ReadObserver*> readObservers;

    int changeBatchDepth = 0;
    Changes pendingRegionChanges, pendingOtherChanges;
    NotificationService notifications;

    std::shared_ptr<EcuDefExtension> ownExtension;
    SystemConstants constants;
    std::unique_ptr<RuntimeFunctions> functions;
    mutable std::array<quor::RefCountedGuardedPtr<PinModel>, 4> pinModels;
};

} // namespace quorcom
