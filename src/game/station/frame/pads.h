// Button callbacks that turn and zoom the star map and the object viewer, the faster the longer
// the button is held.
#pragma once

enum PadDirection : int { padUp, padDown, padLeft, padRight, padZoomIn, padZoomOut };

// The event is a NamedEvent.
void stationMapPanZoom(int direction, int event);
void stationViewPanZoom(int direction, int event);

// The gentler pads of helm and library, for the first four directions: each press turns a little
// faster, and its release stops the turning.
void stationTurnMap(int direction, bool pressed);
void stationTurnViewer(int direction, bool pressed);
