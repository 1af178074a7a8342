#pragma once

namespace engine {

// Has the system give memory for what frames will need, and keeps it: a page that is new to the program takes longer
// than what is written into it, and freed memory would go back after every picture.
void ReserveMemory();

}  // namespace engine
