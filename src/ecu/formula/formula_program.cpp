/*
 * Collects the objects of a formula once each, ignoring null and repeats.
 */
#include "ecu/formula/formula_program.h"

#include <algorithm>

namespace quorcom {

void FormulaProgram::refer(const EcuObject* object) {
    if (object && std::ranges::count(referencedObjects, object) == 0) referencedObjects.push_back(object);
}

} // namespace quorcom
