// Button callbacks that turn and zoom the star map and the object viewer, the faster the longer
// the button is held.
#pragma once

enum PadDirection : int { padUp, padDown, padLeft, padRight, padZoomIn, padZoomOut };

// The event is a NamedEvent.
void stationMapPanZoom(int direction, int event);
void stationViewPanZoom(int direction, int event);
