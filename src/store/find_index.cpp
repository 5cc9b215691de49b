#include "store/find_index.h"

namespace Velmora5 {

void FindIndex::itemArrived(Item&) {}

void FindIndex::itemLeaving(Item&) noexcept {}

void FindIndex::valueArrived(Value&) {}

void FindIndex::valueLeaving(Value&) noexcept {}

void FindIndex::clear() noexcept {}

} // namespace Velmora5
