#pragma once

#include "framework/base/string.h"

namespace qtr::stf {

class File;

// A file is replaced as a whole, or stays as it was. What can't be done throws a quor::Exception with the
// reason.

/// Brings the session up to date with all that the file's objects tell. What they don't tell stays in it.
void writeSetup(File& file);
/// The same, and saves it. From then on the log has this path.
void saveAs(File& file, const quor::String& path);
/// Saves the session with the notes as they are now, and without any other change.
void saveNotes(File& file, const quor::String& path);

/// Makes the target a copy without samples, which is read but has no path.
void copySetup(File& file, File& target);
/// The same for a logger that is to record anew.
void extractSetup(File& file, File& target);

} // namespace qtr::stf
