#include "framework/models/model_index.h"

#include <cstdint>

#include "framework/base/exception.h"
#include "framework/models/model.h"

namespace quor {

void ModelIndex::setRow(int row, const Model* model) {
    if (row == rowNumber) return;
    if (model) {
        *this = model->index(row, columnNumber, model->parent(*this));
        return;
    }
    if (node()) throw Exception("ModelIndex::setRow suspicious state");
    rowNumber = row;
}

} // namespace quor

std::size_t std::hash<quor::ModelIndex>::operator()(const quor::ModelIndex& index) const noexcept {
    const auto cell = std::uint64_t(std::uint32_t(index.row())) << 32 | std::uint32_t(index.column());
    const std::uint64_t node = index.node() ? index.node()->hash() : 0;
    // Rows and columns are small neighbouring numbers: spread them over all buckets.
    const std::uint64_t mixed = (cell ^ node * 0x9E3779B97F4A7C15u) * 0xBF58476D1CE4E5B9u;
    return mixed ^ mixed >> 32;
}
