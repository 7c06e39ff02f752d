#pragma once

// How often this thread has asked for memory through `new`. Sound must not.
long CountAllocations();
