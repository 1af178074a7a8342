#pragma once
// The parts of a frame that other files of the engine fill in, in the order in which they run.

namespace engine {

void RunInput();       // presses and keys go to widgets; answers of the network and of services come in
void RunMotions();
void RunAnimations();  // animators, skeletons and particles, with their events
void RunLayout();
void RunDrawing();

}  // namespace engine
