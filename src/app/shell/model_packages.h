#pragma once

struct Shell;

/// Adds the commands for the model of the open setup and for its project, and the opener of "*.jwxmodel"
/// files.
void addModelPackages(Shell& shell);
