#pragma once

namespace quorcom {

class Qin;

/// Call after all items of a definition have been loaded. Sets everything that its file doesn't contain: the
/// unit system, the identity, the unsecure pages, and fields of objects that depend on other objects. Calling
/// it again changes nothing. Throws an Exception if the units are invalid XML, or if they are defined in a
/// circle.
void finishLoad(Qin& definition);

} // namespace quorcom
