/*
 * Picks the script function that fits a name and a number of arguments, and chooses the texts that
 * the list of functions shows.
 */
#include "maths/math_function_model.h"

#include <algorithm>

namespace qtr {

MathFunctionModelTraits::MathFunctionModelTraits() {
    Column& column = columns.emplace_back();
    column.textGetter = [](const MathFunctionPtr& function) { return function->signature; };
    column.secondTextGetter = [](const MathFunctionPtr& function) { return function->description; };
}

MathFunctionSearch findFunction(const MathFunctionModel& model, const quor::String& name, int argumentCount) {
    MathFunctionSearch search;
    for (const MathFunctionPtr& function : model.rows()) {
        if (!function->enabled || function->name != name) continue;
        const int count = function->argumentCount;
        // The first match sets both limits, because their initial 0 would distort the minimum:
        // counts 2 and 3 give 2 to 3, not 0 to 3.
        search.fewestArguments = search.isNameKnown ? std::min(search.fewestArguments, count) : count;
        search.mostArguments = search.isNameKnown ? std::max(search.mostArguments, count) : count;
        search.isNameKnown = true;
        // This is only a fallback. The search goes on, as an exact count wins.
        if (count == MathFunction::anyCount) search.function = function.get();
        if (count == argumentCount) {
            search.function = function.get();
            return search;
        }
    }
    return search;
}

} // namespace qtr
