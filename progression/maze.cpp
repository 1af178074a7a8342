#include "progression/maze.h"

COMPONENT(Maze, PageUI) {}
