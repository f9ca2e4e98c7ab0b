using Rollendra.Engine.Maths;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;

namespace Rollendra.Game.Tests.Limits;

/// <summary>Random values as people type them: now and then 0, a negative number, or the least or most that a field accepts.</summary>
internal sealed class PlausibleValues(int seed)
{
    private readonly Random dice = new(seed);

    /// <summary>Returns true once in that many calls, on average.</summary>
    public bool OneIn(int calls) => dice.Next(calls) == 0;

    public float Between(float least, float most) => MathF.Round(least + dice.NextSingle() * (most - least), 2);

    public T Pick<T>(IReadOnlyList<T> list) => list[dice.Next(list.Count)];

    /// <summary>A random value for an attribute, or null if authors can't enter it as text, such as a reference or a curve.</summary>
    /// <param name="usual">The attribute's present value.</param>
    public object? For(IBlockAttribute attribute, object? usual) => usual switch
    {
        bool value => !value,
        Enum value => Pick([.. Enum.GetValues(value.GetType()).Cast<object>()]),
        int value => (int)Number(attribute, value),
        float value => Number(attribute, value),
        Vector2 value => new Vector2(Number(attribute, value.x), Number(attribute, value.y)),
        Vector3 value => new Vector3(Number(attribute, value.x), Number(attribute, value.y), Number(attribute, value.z)),
        _ => null,
    };

    private float Number(IBlockAttribute attribute, float usual)
    {
        if (attribute.GetParam("max") is { } max)
        {
            var (least, most) = ((attribute.GetParam("min") ?? "0").ToFloat(), max.ToFloat());
            return dice.Next(4) switch { 0 => least, 1 => most, _ => Between(least, most) };
        }

        return dice.Next(8) switch
        {
            0 or 1 => 0,
            2 => -usual,
            3 => dice.Next(1, 11),
            _ => usual == 0 ? Between(-3, 3) : Between(usual / 3, usual * 3),
        };
    }
}
