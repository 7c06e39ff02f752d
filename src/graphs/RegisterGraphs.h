#pragma once

// Adds graph editors and colour controls to EkXmlLoaderRegistry, once before the first window.
void RegisterGraphs();
