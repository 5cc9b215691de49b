#pragma once

#include <string>

#include "framework/base/string.h"

class Setup;

/// How data flow through a setup, in the language of the Mermaid diagrams and in UTF-8: from the inputs over
/// channels and their groups to sensors and gauges. No name can be taken for markup, neither there nor in
/// HTML.
std::string auditGraph(const Setup& setup);

/// A web page that draws the graph.
std::string auditPage(const Setup& setup);
/// Its place among the user's documents.
quor::String auditPagePath(const Setup& setup);
