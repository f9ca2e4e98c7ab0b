namespace Rollendra.Engine.Ui;

/// <summary>A component that affects what a canvas looks like.</summary>
internal interface IPainted
{
    ref PaintTrace Trace { get; }
}
