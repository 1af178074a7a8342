#include "engine/memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <array>
#include <climits>
#include <cstdint>
#include <cstdlib>

namespace engine {

void ReserveMemory() {
  // When a block of up to this size is freed, malloc keeps its memory. This is the highest limit that mallopt accepts.
  constexpr int MaxKeptSize = 32 << 20;
  constexpr std::uintptr_t HugePageSize = 2 << 20;
  mallopt(M_MMAP_THRESHOLD, MaxKeptSize);
  mallopt(M_TRIM_THRESHOLD, INT_MAX);
  // Takes memory from the system, and frees it again. malloc keeps it for later allocations.
  std::array<void*, 5> blocks;
  for (void*& block : blocks) {
    constexpr size_t BlockSize = MaxKeptSize - HugePageSize;
    block = std::malloc(BlockSize);
    if (!block) continue;
    // Only whole huge pages can be requested. So `begin` is rounded up, and `end` is rounded down.
    const std::uintptr_t begin =
        (reinterpret_cast<std::uintptr_t>(block) + HugePageSize - 1) / HugePageSize * HugePageSize;
    const std::uintptr_t end = (reinterpret_cast<std::uintptr_t>(block) + BlockSize) / HugePageSize * HugePageSize;
    madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
    // If this call fails, the pages are allocated when they are first used.
    madvise(reinterpret_cast<void*>(begin), end - begin, MADV_POPULATE_WRITE);
  }
  for (void* block : blocks) std::free(block);
}

}  // namespace engine
