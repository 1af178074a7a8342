#pragma once
// The parts of a frame that other files of the engine fill in, in the order in which they run.

namespace engine {

void RunAnswers();  // what comes from other threads and programs, in the order below
void RunInput();    // presses and keys go to widgets
void RunMotions();
void PlaceCanvases();  // they follow the screen and their cameras
void RunLayout();
void RunDrawing();

// Each may wait so many milliseconds for what it expects.
void RunSockets(int wait);
void RunTransfers(int wait);
bool SocketsOpen();
bool TransfersOpen();
void RunSounds();
void SaveSettings();  // that changed a while ago

}  // namespace engine
