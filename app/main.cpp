#include "engine/engine.h"
int main() { engine::RunFrame(0.02f); }
