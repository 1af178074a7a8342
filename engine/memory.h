#pragma once

namespace engine {

// Makes malloc keep freed memory for later allocations, and requests a first supply from the system. By default, malloc
// returns large blocks, such as those of pictures, to the system. Requesting them again takes longer than filling them.
void ReserveMemory();

}  // namespace engine
