#pragma once

#include <unordered_map>
#include <vector>

#include "ecu/extension/pin_routing.h"
#include "ecu/model/value_text.h"
#include "framework/models/model.h"

namespace quorcom {

class EcuDefExtension;
class EcuObject;

/// A table of the ECU's pins of one kind. It shows how the calibration uses each pin, the pin's resistor, and
/// its place on the connector. Each row has a number, by which options select it. The table follows changes
/// of the calibration, and can't be edited.
class PinModel : public quor::Model, public PinTable {
  public:
    enum Column { ResourceColumn, RoutingColumn, PullColumn, ConnectorColumn, ColumnCount };

    struct Row {
        int number = 0;
        String name{}, text{};
        uint64_t bitMask = 0; ///< the mask of the object that gives a switch its name
        /// The channel that shows the state of the pin, and the bit of a switch in that channel.
        quor::GuardedPtr<const EcuObject> object{};
        uint64_t bit = 0;
        String stateText{}; ///< the state of a switch that never changes
        /// The option that selects the output of a PWM.
        quor::GuardedPtr<const EcuObject> assignment{};
        // These are set by `rowAt`.
        PinRouting report{};
        String connectorPin{}, shortLabel{}, longLabel{};
    };

    int lowestValue = -128, highestValue = 127;

    /// Returns null if there is no row with this index.
    const Row* rowAt(int index) const;
    /// True if the negated number stands for the inverted pin.
    virtual bool canInvert(int value) const { return value != 0; }
    bool isInverted(int value) const { return value < 0 && canInvert(value); }
    String valueText(int value) const override;
    /// The case of names is ignored.
    int valueFromText(const String& text) const override;

    int rowCount(const quor::ModelIndex& = {}) const override { return int(rows.size()); }
    int columnCount(const quor::ModelIndex& = {}) const override { return ColumnCount; }
    String getHeaderText(int column, const quor::ModelIndex& = {}) const override;
    String getText(const quor::ModelIndex& index,
                   quor::ValueRole role = quor::ValueRole::Text) const override;
    /// Only pins with several users have colours.
    std::optional<quor::ColourRgba> getColour(const quor::ModelIndex& index,
                                              quor::ValueRole role) const override;

  protected:
    /// The constructor of a derived class has to call `rebuild` at its end.
    PinModel(ICalibration& calibration, const char* title);

    void rebuild();
    virtual std::vector<Row> makeRows(const Qin& definition) = 0;
    /// Sets the fields of a row by one of the next two functions.
    virtual void fillRow(Row& row, const EcuDefExtension& extension) const = 0;
    void fillFromPin(Row& row, const edx::Pin& pin) const;
    /// Sets the fields of a row whose pin isn't declared in an extension. In `numbers`, only members such as
    /// `pwm` and `a2d` are set.
    void fillWithoutPin(Row& row, const edx::Pin& numbers) const;
    static Row namedRow(int number, const String& name) {
        return {.number = number, .name = name, .text = name};
    }

    quor::GuardedPtr<ICalibration> calibration;

  private:
    void resetRows();
    const Row* findRow(const String& text) const;

    const char* title;
    mutable bool rowsReset = true; ///< whether no row has been filled since the last reset
    mutable std::vector<Row> rows;
    std::unordered_map<int, size_t> rowByNumber;
};

} // namespace quorcom
