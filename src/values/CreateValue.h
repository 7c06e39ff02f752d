#pragma once

#include "values/EkValue.h"

#include <memory>

// Makes the value that a control definition declares by its "type", such as "percents" or "stdicon".
// Null for a type that does not exist; without the attribute it throws.
std::unique_ptr<EkValue> CreateValue(const EkXMLItem& definition);
