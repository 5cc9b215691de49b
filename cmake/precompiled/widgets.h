// What most sources with windows include.
#pragma once

#include "framework.h"

#include <wx/app.h>
#include <wx/bmpbndl.h>
#include <wx/dc.h>
#include <wx/dialog.h>
#include <wx/image.h>
#include <wx/panel.h>
#include <wx/scrolwin.h>
#include <wx/settings.h>
#include <wx/sizer.h>
#include <wx/textctrl.h>
#include <wx/timer.h>
#include <wx/weakref.h>

#include "framework/models/model.h"
#include "widgets/graphics/icon.h"
#include "widgets/windows/panel.h"
