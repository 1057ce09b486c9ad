# The game takes attack points that are older than the archive for outdated.
file(GLOB files ${DATA}/ships/*/*.atk)
file(TOUCH ${files} ${STAMP})
