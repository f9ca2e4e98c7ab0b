using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors control a block's opacity by a value from another block, such as a proximity sensor.</summary>
public sealed class FadeMaterialFragment : BoundFragment<FadeMaterial>
{
    public override string Name => "fadematerial";

    public FadeMaterial? Fade { get => Bound; set => Bound = value; }

    public static Component Add(SceneObject block) => Add<FadeMaterial, FadeMaterialFragment>(block);

    protected override void AddAttributes(FadeMaterial fade)
    {
        AddValueInput("Value", value => fade.Value = value);
        AddAttribute("min", () => fade.Min, value => fade.Min = value);
        AddAttribute("max", () => fade.Max, value => fade.Max = value);
        AddAttribute("ease", () => fade.Ease, value => fade.Ease = value);
    }
}
