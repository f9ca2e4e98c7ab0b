namespace Rollendra.Engine.Ui;

/// <summary>Something that has a say in what a canvas looks like.</summary>
internal interface IPainted
{
    ref PaintTrace Trace { get; }
}
