#pragma once

#include <array>

#include "ecu/model/ecu_string.h"

namespace quorcom {

/// A register that is used to communicate with the ECU.
class EcuRegister : public ModelClass<EcuRegister, EcuObject> {
  public:
    using ModelClass::ModelClass;

    ItemKind kind() const override { return ItemKind::Register; }
    int dependencyCount(const ICalibration*) const override { return 0; }
    const MetaObject* getDependency(int, const ICalibration*) const override { return nullptr; }
};

/// The ECU's buffer for logging.
class EcuLogBuffer : public ModelClass<EcuLogBuffer, EcuObject> {
  public:
    using ModelClass::ModelClass;

    uint16_t sizeWord = 0;

    ItemKind kind() const override { return ItemKind::LogBuffer; }
    void serialize(QinArchive& archive) override;
};

/// One character of the ECU's security code.
class SecurityChar : public ModelClass<SecurityChar, EcuObject> {
  public:
    using ModelClass::ModelClass;

    ItemKind kind() const override { return ItemKind::Other; }
};

struct Security {
    bool enabled = false; ///< whether the ECU has a code
    std::array<SecurityChar, 6> characters;
};

/// The objects that every definition has. They have no addresses at first.
struct FixedObjects {
    /// The indexes in `registers`.
    enum Register { Pctl, Pack, Stat1, Scmd1, Scmd2, ProductId };

    FixedObjects();

    std::array<EcuRegister, 6> registers;
    EcuLogBuffer logBuffer;
    std::array<EcuString, 6> fixedStrings; ///< the last two hold the state of features
    Security security;
};

} // namespace quorcom
