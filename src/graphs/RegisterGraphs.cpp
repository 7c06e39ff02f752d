/*
 * Pairs XML element names with the control classes that the loader creates for them; EkColorButton
 * itself gets no name here, only the EkColorSelectButton derived from it.
 */
#include "graphs/RegisterGraphs.h"

#include "graphs/EkGraphEditor.h"
#include "graphs/EkVector2DEditor.h"
#include "graphs/colors/EkColorButton.h"
#include "graphs/colors/EkColorEditor.h"
#include "graphs/generator/EkSignalGeneratorEditor.h"
#include "gui/EkXmlLoaderRegistry.h"

void RegisterGraphs() {
    using namespace EkXmlLoaderRegistry;
    AddControl<EkGraphEditor>(u"grapheditor");
    AddControl<EkColorEditor>(u"coloreditor");
    AddControl<EkColorSelectButton>(u"colorselectbutton");
    AddControl<EkSignalGeneratorEditor>(u"signalgeneratoreditor");
    AddControl<EkVector2DEditor>(u"vector2deditor");
}
