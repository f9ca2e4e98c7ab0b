using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets an author give one block a colour of its own, without making a material for it.</summary>
public sealed class TintFragment : ListedFragment
{
    /// <summary>Set by the template.</summary>
    public MeshRenderer mr = null!;

    private Color colorValue;

    public override string Name => "tint";

    protected override void Awake()
    {
        colorValue = mr.SharedMaterial!.Color;
        AddAttribute("color", () => colorValue, Paint);
    }

    protected override void Start() => Paint(colorValue);

    private void Paint(Color color)
    {
        colorValue = color;
        foreach (var material in mr.Materials) material.Color = color;
    }
}
