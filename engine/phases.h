#pragma once
// Parts of a frame that other files of the engine define, in the order in which they run.

namespace engine {

void RunIo();     // handles network, results of other threads, sounds and settings
void RunInput();  // passes touches and keys to the widgets
void RunMotions();
void PlaceCanvases();  // fits canvases to the screen and their cameras
void RunLayout();
void RunDrawing();

// `wait`: for how many milliseconds the call may block, waiting for data.
bool RunSockets(int wait);  // returns whether anything was sent or received
void RunTransfers(int wait);
bool SocketsOpen();
bool TransfersOpen();
void RunSounds();
void SaveSettings();  // writes the settings to disk, some time after they changed

}  // namespace engine
