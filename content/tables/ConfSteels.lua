return require "config.prices" (100, 2, 14, 112, 840, 6300)
