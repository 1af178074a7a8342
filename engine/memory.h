#pragma once

namespace engine {

// Makes malloc keep freed memory, and gives it a first supply. Otherwise malloc would request the memory of each large
// picture from the system, which takes longer than filling it.
void ReserveMemory();

}  // namespace engine
