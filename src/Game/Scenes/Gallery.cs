using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Scenes;

/// <summary>Shows everything that the renderer can do, for the eye.</summary>
public static class Gallery
{
    public static void Build() => FirstLight.Build();
}
