#pragma once
// The phases of a frame. Each is defined in the file that deals with its subject, such as RunInput in input.cpp.

namespace engine {

// Called by RunFrame, in this order.
void RunIo();     // handles the network, functions passed to MainThread::Post, and sounds; saves changed settings
void RunInput();  // passes touches and keys to the widgets
void RunMotions();
void PlaceCanvases();  // fits each canvas to the screen, or to the view of its camera
void RunLayout();
void RunDrawing();

// Called by RunIo. RunSockets and RunTransfers can wait for data, for up to `wait` milliseconds.
bool RunSockets(int wait);    // returns whether it called any callback of a socket
void RunTransfers(int wait);  // advances all HTTP requests; MainThread::WaitForFrame also calls it
bool HasOpenSockets();
bool HasRunningTransfers();
void RunSounds();
void SaveSettingsWhenDue();  // writes the settings to the disk if a change is at least a second old

}  // namespace engine
