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
    /// Null when there is no such function, or none that takes so many arguments.
    const MathFunction* function = nullptr;
    /// What functions of that name would take.
    bool isNameKnown = false;
    int fewestArguments = 0;
    int mostArguments = 0;
};

/// One that takes just this number of arguments comes before one that takes any number.
MathFunctionSearch findFunction(const MathFunctionModel& model, const quor::String& name, int argumentCount);

} // namespace qtr
