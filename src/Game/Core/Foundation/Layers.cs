/*
 * Defines the layer numbers, finds them by name and combines them into masks in which bit n stands
 * for layer n. A new layer needs a constant and also an entry in the dictionary, or ByName returns
 * -1 for it.
 */
namespace Rollendra.Game;

/// <summary>The layers of objects. Cameras, lights and raycasts can be limited to some of the 32 layers.</summary>
public static class Layers
{
    public const int Default = BuiltInLayers.Default;
    public const int TransparentFX = 1;
    public const int IgnoreRaycast = BuiltInLayers.IgnoreRaycast;
    public const int Ground = 8;
    public const int Boundary = 9;
    public const int Shards = BuiltInLayers.Debris;
    public const int SkinRender = 11;
    public const int RenderMeshIgnore = 12;
    public const int InGameEditor = 13;
    public const int BlockPreview = 14;
    public const int UI = 5;

    public const uint All = BuiltInLayers.All;
    public const uint Raycast = BuiltInLayers.Raycast;

    /// <summary>
    /// Keys are case-sensitive, and "Ignore Raycast" contains a space, unlike its constant.
    /// </summary>
    private static readonly Dictionary<string, int> names = new()
    {
        ["Default"] = Default,
        ["TransparentFX"] = TransparentFX,
        ["Ignore Raycast"] = IgnoreRaycast,
        ["UI"] = UI,
        ["Ground"] = Ground,
        ["Boundary"] = Boundary,
        ["Shards"] = Shards,
        ["SkinRender"] = SkinRender,
        ["RenderMeshIgnore"] = RenderMeshIgnore,
        ["InGameEditor"] = InGameEditor,
        ["BlockPreview"] = BlockPreview,
    };

    /// <summary>Returns the layer's number, or -1 if no layer has this name.</summary>
    public static int ByName(string name) => names.GetValueOrDefault(name, -1);

    /// <summary>
    /// Mask(Ground, Boundary) is 256 | 512 = 768, and no layers give 0. Numbers have to be 0 to 31:
    /// a shift uses only the lowest five bits, so -1 would select layer 31.
    /// </summary>
    public static uint Mask(params int[] layers) => layers.Aggregate(0u, (mask, layer) => mask | 1u << layer);
}
