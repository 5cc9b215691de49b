#pragma once

#include <string>

#include "framework/base/string.h"

class Setup;

/// Returns a Mermaid diagram in UTF-8 that shows how data flow through a setup: from the inputs over channels
/// and their groups to sensors and gauges. Names are escaped for the diagram and for HTML.
std::string auditGraph(const Setup& setup);

/// Returns a web page that draws the diagram.
std::string auditPage(const Setup& setup);
/// Returns where the page is saved among the user's documents.
quor::String auditPagePath(const Setup& setup);
