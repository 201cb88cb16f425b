// The sea: two layers of one tile drift against each other, and the second bends the first.
precision highp float;                 // the time grows for hours
varying vec4 v_color;
varying vec2 v_texCoord;
uniform sampler2D u_back_tex;
uniform sampler2D u_wave_tex;
uniform vec4 u_time;                  // seconds in y
uniform vec2 u_scale1;                 // tiles across and down
uniform vec2 u_scale2;                 // how far the waves bend the ground, in tiles
uniform vec2 u_rate;                   // how much of the waves and of the ground is seen
uniform vec4 u_speed;                  // tiles a second: ground, waves

void main()
{
    vec2 tile = v_texCoord * u_scale1;
    vec4 wave = texture2D(u_wave_tex, fract(tile * 0.5 + u_time.y * u_speed.zw));
    vec4 back = texture2D(u_back_tex, fract(tile + u_time.y * u_speed.xy + (wave.rg - 0.5) * u_scale2));
    gl_FragColor = v_color * vec4(back.rgb * u_rate.y + wave.rgb * u_rate.x, 1.0);
}
