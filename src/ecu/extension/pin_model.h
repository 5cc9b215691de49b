#pragma once

#include <unordered_map>
#include <vector>

#include "ecu/extension/pin_routing.h"
#include "ecu/model/value_text.h"
#include "framework/models/model.h"

namespace quorcom {

class EcuDefExtension;
class EcuObject;

/// A table of an ECU's pins of one kind: what the calibration routes to each, its resistor, and where it is
/// on the connector. A row is a value that options of that kind can have. It follows the calibration, and
/// can't be edited. Without a definition it has no rows.
class PinModel : public quor::Model, public PinTable {
  public:
    enum Column { ResourceColumn, RoutingColumn, PullColumn, ConnectorColumn, ColumnCount };

    struct Row {
        int number = 0;
        String name{}, text{};
        uint64_t bitMask = 0; ///< of the object that gave a switch its name
        /// The channel that shows it, and the bit of a switch in that.
        quor::GuardedPtr<const EcuObject> object{};
        uint64_t bit = 0;
        String stateText{}; ///< of a switch that never changes
        /// The option that gives a PWM its output.
        quor::GuardedPtr<const EcuObject> assignment{};
        // These are filled when the row is read.
        PinRouting report{};
        String connectorPin{}, shortLabel{}, longLabel{};
    };

    int lowestValue = -128, highestValue = 127;

    /// Null for an index without a row.
    const Row* rowAt(int index) const;
    /// Whether the number may also be given negated.
    virtual bool canInvert(int value) const { return value != 0; }
    bool isInverted(int value) const { return value < 0 && canInvert(value); }
    String valueText(int value) const override;
    /// Names count in any case.
    int valueFromText(const String& text) const override;

    int rowCount(const quor::ModelIndex& = {}) const override { return int(rows.size()); }
    int columnCount(const quor::ModelIndex& = {}) const override { return ColumnCount; }
    String getHeaderText(int column, const quor::ModelIndex& = {}) const override;
    String getText(const quor::ModelIndex& index,
                   quor::ValueRole role = quor::ValueRole::Text) const override;
    /// Only rows that are shared have colours.
    std::optional<quor::ColourRgba> getColour(const quor::ModelIndex& index,
                                              quor::ValueRole role) const override;

  protected:
    /// An heir's constructor ends with `rebuild`.
    PinModel(ICalibration& calibration, const char* title);

    void rebuild();
    virtual std::vector<Row> makeRows(const Qin& definition) = 0;
    /// Calls one of the next two.
    virtual void fillRow(Row& row, const EcuDefExtension& extension) const = 0;
    void fillFromPin(Row& row, const edx::Pin& pin) const;
    /// For a pin that no extension declares, and that has nothing but numbers.
    void fillWithoutPin(Row& row, const edx::Pin& numbers) const;
    static Row namedRow(int number, const String& name) {
        return {.number = number, .name = name, .text = name};
    }

    quor::GuardedPtr<ICalibration> calibration;

  private:
    void resetRows();
    const Row* findRow(const String& text) const;

    const char* title;
    mutable bool rowsReset = true; ///< while none has been filled
    mutable std::vector<Row> rows;
    std::unordered_map<int, size_t> rowByNumber;
};

} // namespace quorcom
