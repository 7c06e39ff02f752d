#pragma once

// Adds what this room has to the definitions in XML (EkXmlLoaderRegistry). Once, before the first window.
void RegisterControls();
