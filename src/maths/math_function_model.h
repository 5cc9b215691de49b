#pragma once

#include <memory>

#include "framework/models/random_access_model.h"
#include "maths/math_function.h"

namespace qtr {

/// Shows each function by its signature, with its help as the second text.
class MathFunctionModelTraits : public quor::FieldTraitsColumns<MathFunctionPtr> {
  public:
    MathFunctionModelTraits();
};

using MathFunctionModel = quor::DequeModel<MathFunctionPtr, MathFunctionModelTraits>;

struct MathFunctionSearch {
    /// Null if there is no such function, or if none takes this number of arguments.
    const MathFunction* function = nullptr;
    /// Whether there are functions with this name, and how many arguments they take.
    bool isNameKnown = false;
    int fewestArguments = 0;
    int mostArguments = 0;
};

/// Finds a function by its name and its number of arguments.
MathFunctionSearch findFunction(const MathFunctionModel& model, const quor::String& name, int argumentCount);

} // namespace qtr
