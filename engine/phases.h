#pragma once
// Steps of a frame. Each is defined in the engine file that deals with its subject.

namespace engine {

// Called by RunFrame, in this order.
void RunIo();     // handles network, calls from other threads, sounds and settings
void RunInput();  // passes touches and keys to the widgets
void RunMotions();
void PlaceCanvases();  // fits canvases to the screen and their cameras
void RunLayout();
void RunDrawing();

// Called by RunIo. `wait` is the longest time, in milliseconds, for which a call may block to wait for data.
bool RunSockets(int wait);    // returns whether anything was sent or received
void RunTransfers(int wait);  // advances all HTTP requests
bool HasOpenSockets();
bool HasRunningTransfers();  // whether any HTTP request is running
void RunSounds();
void SaveSettings();  // writes changed settings to the disk, a second after the change

}  // namespace engine
