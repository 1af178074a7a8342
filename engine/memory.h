#pragma once

namespace engine {

// Reserves memory for large pictures, and makes malloc keep freed memory. Requesting memory from the system for each
// picture would take longer than writing its pixels.
void ReserveMemory();

}  // namespace engine
