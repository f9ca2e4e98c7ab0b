namespace Rollendra.Engine.Ui;

/// <summary>A component that affects the look of a canvas.</summary>
internal interface IPainted
{
    ref PaintTrace Trace { get; }
}
