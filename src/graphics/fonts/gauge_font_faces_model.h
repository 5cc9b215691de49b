#pragma once

#include "framework/base/signal.h"
#include "graphics/fonts/font_faces_model.h"

/// The faces that bitmap fonts can have: those of the PC, the program's own, and those of embedded files.
class GaugeFontFacesModel : public FontFacesModel {
  public:
    /// Filled on first use. Throws quor::InternalException on any thread but the main one.
    static GaugeFontFacesModel& instance();

    /// Reads the faces again, as after a font was embedded.
    void refresh();
    /// Reads them if the user has installed or removed some meanwhile.
    void refreshIfInstalled();
    /// That has happened: what shows texts is out of date.
    const quor::Signal<> installed;

  private:
    GaugeFontFacesModel() { refresh(); }
};
