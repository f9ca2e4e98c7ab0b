/*
 * Spreads the four boxes of one vector over two rows, while the base class still numbers them 0 to
 * 3 in a single list.
 */
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Four numbers in two rows.</summary>
public sealed class Vector4Field : VectorField<Vector4>, IView
{
    private const float LetterWidth = 30;
    private const float Gap = 10;

    public override Vector4 Value
    {
        get => new(Number(0), Number(1), Number(2), Number(3));
        set
        {
            if (value != Value) Show(value.x, value.y, value.z, value.w);
        }
    }

    /// <summary>
    /// Arguments run left to right, so Z, the first box of the second row, gets index 2.
    /// </summary>
    void IView.Build() => this.Sized(flexibleWidth: 1).AsColumn(gap: Space.Tiny,
        Row(Gap, Entry("X", LetterWidth), Entry("Y", LetterWidth)).Named("row1"),
        Row(Gap, Entry("Z", LetterWidth), Entry("W", LetterWidth)).Named("row2"));
}
