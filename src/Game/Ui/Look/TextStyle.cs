using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>A kind of text: its font, its size, and the width of the outline that makes it readable on a picture.</summary>
public sealed record TextStyle(Func<Font> Font, float Size, float Edge = 0);
