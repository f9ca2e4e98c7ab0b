namespace Rollendra.Game.Blocks;

/// <summary>An attribute that knows how to make another of its type that stands for several.</summary>
internal interface IWrappable
{
    IBlockAttribute Wrap(string name, IBlockAttribute[] attributes);
}
