return require "config.prices" (100, 12, 96, 720, 5400)
