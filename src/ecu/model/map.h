#pragma once

#include <array>

#include "ecu/model/com_array.h"

namespace quorcom {

/// Values over two axes, x and y.
class Map : public ModelClass<Map, ComArray> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Map;

    explicit Map(Qin* definition = nullptr, String name = {}, const DataRef& dataRef = {})
        : ModelClass(2, definition, std::move(name), dataRef) {}

    // The program doesn't use the words and the code, but keeps them for the file.

    std::array<uint32_t, 3> mapWords{};
    int mapCode() const { return code; }
    /// Returns false and changes nothing if the code isn't between 0 and 127.
    bool setMapCode(int mapCode);

    ItemKind kind() const override { return itemKind; }
    void serialize(QinArchive& archive) override;

  protected:
    void serializeOwnFields(QinArchive& archive) override;
    void writeOwnFixedFields(QinArchive& archive) override;

  private:
    void serializeAxesAndWords(QinArchive& archive);

    int16_t code = 0;
};

} // namespace quorcom
