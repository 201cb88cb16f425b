return require "config.prices" (100, 1, 10, 80, 600, 4500)
