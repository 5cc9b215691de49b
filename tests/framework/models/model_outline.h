#pragma once

#include <string>

#include "framework/models/model.h"

/// Returns the texts of a model's first column, such as "a(b c)" for a row with two rows below it.
inline std::string outline(const quor::Model& model, const quor::ModelIndex& parent = {}) {
    std::string text;
    for (int row = 0; row < model.rowCount(parent); ++row) {
        const quor::ModelIndex index = model.index(row, 0, parent);
        const std::string below = model.hasChildren(index) ? outline(model, index) : "";
        text += (text.empty() ? "" : " ") + model.getText(index).toUtf8();
        if (!below.empty()) text += "(" + below + ")";
    }
    return text;
}
