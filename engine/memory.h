#pragma once

namespace engine {

// Allocates memory for later frames in advance, and keeps freed memory in the program. Otherwise it would go back to
// the system after every picture, and getting a new page takes longer than filling it.
void ReserveMemory();

}  // namespace engine
