#pragma once

struct Shell;

/// Pictures that are dropped on the page "Images" come into the setup.
void addPictures(Shell& shell);
