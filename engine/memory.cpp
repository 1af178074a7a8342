#include "engine/memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <array>
#include <climits>
#include <cstdint>
#include <cstdlib>

namespace engine {

void ReserveMemory() {
  constexpr int FromSystem = 32 << 20;       // larger blocks always come from the system; this is the highest limit
  constexpr std::uintptr_t Large = 2 << 20;  // size of a huge page
  mallopt(M_MMAP_THRESHOLD, FromSystem);
  mallopt(M_TRIM_THRESHOLD, INT_MAX);
  std::array<void*, 5> pieces;
  for (void*& piece : pieces) {
    constexpr size_t Size = FromSystem - Large;
    piece = std::malloc(Size);
    const std::uintptr_t begin = (reinterpret_cast<std::uintptr_t>(piece) + Large - 1) / Large * Large;
    const std::uintptr_t end = (reinterpret_cast<std::uintptr_t>(piece) + Size) / Large * Large;
    if (!piece) continue;
    madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
    madvise(reinterpret_cast<void*>(begin), end - begin, MADV_POPULATE_WRITE);  // on failure, first use allocates pages
  }
  for (void* piece : pieces) std::free(piece);
}

}  // namespace engine
