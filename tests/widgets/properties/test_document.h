#pragma once

#include <vector>

#include "framework/models/undo_target.h"
#include "widgets/properties/properties.h"

/// A document that remembers the undo steps of its edits.
class TestDocument final : public quor::UndoTarget {
  public:
    /// The names of the finished steps. A nested step counts as a part of the outer one.
    std::vector<quor::String> steps;

    std::unique_ptr<quor::UndoStep> openUndoStep() override { return std::make_unique<Step>(*this); }

  private:
    class Step final : public quor::UndoStep {
      public:
        explicit Step(TestDocument& document) : document(document) { ++document.openSteps; }
        ~Step() override {
            if (--document.openSteps == 0) document.steps.push_back(name);
        }
        void setName(const quor::String& newName) override { name = newName; }

      private:
        TestDocument& document;
        quor::String name;
    };

    int openSteps = 0;
};

/// Returns the properties of a set in their order, each as "category/name ".
inline quor::String textOf(const Properties& set) {
    quor::String text;
    for (const FlatProperty& row : set.list().rows())
        text += row.info->category.name + "/" + row.property->getName() + " ";
    return text;
}
