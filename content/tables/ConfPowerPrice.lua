return require "config.prices" (100, 8, 64, 480, 3600)
