#pragma once

#include "framework/base/string.h"

namespace qtr::stf {

class File;

// These throw an exception with the reason if they fail. A saved file is replaced as a whole, or stays as it
// was.

/// Writes the setup and the notes to the file's session. All other data in the session stays.
void writeSetup(File& file);
/// Does what `writeSetup` does, and saves the session. The log then has this path.
void saveAs(File& file, const quor::String& path);
/// Writes only the notes to the session, and saves it.
void saveNotes(File& file, const quor::String& path);

/// Copies everything but the samples to the target, and reads the setup there.
void copySetup(File& file, File& target);
/// Does what `copySetup` does, and also removes the run time, so that a logger can use the setup for a new
/// log.
void extractSetup(File& file, File& target);

} // namespace qtr::stf
