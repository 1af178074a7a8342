#pragma once
// The functions that run the phases of a frame. Each function is defined in the file for its subject, such as RunInput
// in input.cpp.

namespace engine {

// Called by RunFrame, in this order.
void RunIo();     // transfers network data, calls functions passed to MainThread::Post, updates sounds, saves settings
void RunInput();  // passes touches and keys to the widgets
void RunMotions();
void PlaceCanvases();  // fits each canvas to the screen, or to the view of its camera
void RunLayout();
void RunDrawing();

// Called by RunIo. RunSockets and RunTransfers can wait for data, for up to `wait` milliseconds.
bool RunSockets(int wait);    // returns whether it called any callback of a socket
void RunTransfers(int wait);  // continues all HTTP requests; MainThread::WaitForFrame also calls it, between two frames
bool HasOpenSockets();
bool HasRunningTransfers();
void RunSounds();
void SaveSettingsWhenDue();  // writes changed settings to the disk, a second after the first change

}  // namespace engine
