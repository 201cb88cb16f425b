return require "config.prices" (500, 14, 112, 840, 6300)
