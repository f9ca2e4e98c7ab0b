using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>A kind of text: its font and size, and the edge it needs over a picture.</summary>
public sealed record TextStyle(Func<Font> Font, float Size, float Edge = 0);
