namespace Rollendra.Engine.Graphics;

/// <summary>All enabled cameras, lights and renderers.</summary>
internal static class VisibleWorld
{
    public static readonly List<Renderer> Renderers = [];
    public static readonly List<EffectRenderer> Effects = [];
    public static readonly List<MarbleRenderer> Marbles = [];
    public static readonly List<Outline> Outlines = [];
    public static readonly List<Light> Lights = [];
    public static readonly List<Camera> Cameras = [];

    public static void Add(Renderer renderer)
    {
        renderer.ListIndex = Renderers.Count;
        Renderers.Add(renderer);
    }

    public static void Remove(Renderer renderer)
    {
        // Moves the last renderer into the gap, which is faster than shifting all that follow.
        var last = Renderers[^1];
        Renderers[renderer.ListIndex] = last;
        last.ListIndex = renderer.ListIndex;
        Renderers.RemoveAt(Renderers.Count - 1);
    }
}
