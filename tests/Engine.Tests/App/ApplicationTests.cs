using System.Globalization;
using Rollendra.Engine.App;
using Xunit;

namespace Rollendra.Engine.Tests.App;

public sealed class ApplicationTests
{
    [Fact]
    public void A_data_folder_that_cannot_be_is_refused_with_one_sentence()
    {
        var before = Application.DataFolder;
        var file = Path.GetTempFileName();
        var error = Assert.Throws<StartException>(() => Application.UseDataFolder(Path.Combine(file, "data")));
        Application.UseDataFolder(before);
        File.Delete(file);
        Assert.Contains(file, error.Message);
        Assert.DoesNotContain("\n", error.Message);
    }

    [Fact]
    public void Data_belong_to_one_program_at_a_time()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        using (new DataClaim(folder)) Assert.Throws<StartException>(() => new DataClaim(folder));
        using (new DataClaim(folder)) Assert.True(Directory.Exists(folder));
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Numbers_have_a_point_whatever_the_country_writes()
    {
        var country = (CultureInfo)CultureInfo.InvariantCulture.Clone();
        country.NumberFormat.NumberDecimalSeparator = ",";
        CultureInfo.CurrentCulture = country;
        using var host = new HeadlessHost();
        Assert.Equal("0.5", $"{0.5f}");
    }
}
